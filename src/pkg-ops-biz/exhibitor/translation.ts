import DOMPurify from 'dompurify'
import { isBlankHtml } from '@/components/rich-text/richBody.ts'
import { forceHttpsOssInText } from '@/services/tables/texts.ts'
import type { ExhibitorForm } from './exhibitorForm.ts'

/** What the AI puts into English, in this order. */
export const exhibitorTranslationFields = [
  { key: 'name', label: '展商名称', targetKey: 'nameEn', contentType: 'text', scene: 'merchant_name' },
  { key: 'brief', label: '企业简介', targetKey: 'briefEn', contentType: 'text', scene: 'merchant_brief' },
  {
    key: 'content',
    label: '详细介绍',
    targetKey: 'contentEn',
    contentType: 'html',
    scene: 'merchant_content',
  },
] as const

export type TranslationField = (typeof exhibitorTranslationFields)[number]
export type TranslationKey = TranslationField['key']
export type TranslationTask = TranslationField & { sourceText: string; hasExistingTarget: boolean }

/** One for each field that has a Chinese text. */
export const planTranslationTasks = (form: ExhibitorForm): TranslationTask[] =>
  exhibitorTranslationFields.flatMap((field) => {
    const isFilled = (text: string) => (field.contentType === 'html' ? !isBlankHtml(text) : !!text.trim())
    const sourceText = form[field.key].trim()
    return isFilled(sourceText)
      ? { ...field, sourceText, hasExistingTarget: isFilled(form[field.targetKey]) }
      : []
  })

// ---------- Replies: an AI wraps them in code fences and quotation marks ----------

const withoutFence = (reply: string, languages: string) =>
  reply
    .trim()
    .replace(new RegExp(`^\`\`\`(?:${languages})?\\s*`, 'i'), '')
    .replace(/\s*```$/, '')
    .trim()

export const cleanTranslatedText = (reply: string) =>
  withoutFence(reply, 'text|plain|markdown|md')
    .replace(/^(?:"([^]*)"|“([^]*)”)$/, '$1$2')
    .trim()

/** What the Chinese text may hold stays: frames and style blocks, too. What could run is taken out. */
export const cleanTranslatedHtml = (reply: string) =>
  forceHttpsOssInText(
    DOMPurify.sanitize(withoutFence(reply, 'html|xml'), {
      ADD_TAGS: ['iframe', 'style'],
      ADD_ATTR: ['allow', 'allowfullscreen', 'frameborder', 'scrolling', 'target'],
      FORCE_BODY: true, // else a style block at the beginning is lost
    }),
  ).trim()
