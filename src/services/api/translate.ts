import { apiPost, type At } from '../request.ts'
import { once, silent } from './options.ts'

/** An AI takes its time over a whole text; asking twice would only double its work */
export const whileTranslating = { timeout: 45_000, reads: true, ...once, ...silent }

interface Translation {
  text: string
  /** What it is for, such as "paper_call_title" */
  scene: string
  contentType?: 'text' | 'html'
  sourceLang?: string
  targetLang?: string
}

/** From Chinese into English, unless it says otherwise */
export const translateText = (data: Translation, at: At) =>
  apiPost<{ translatedText?: string; data?: { translatedText?: string } }>(
    '/sys/ai/translate',
    { sourceLang: 'zh', targetLang: 'en', contentType: 'text', ...data },
    undefined,
    at,
  )
