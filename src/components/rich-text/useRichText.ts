import { computed, onBeforeUnmount, reactive, ref, shallowRef, watch, type Ref } from 'vue'
import { uploadPictures } from '@/components/media/uploadPictures.ts'
import { useAction } from '@/components/useAction.ts'
import { useLoad } from '@/components/useLoad.ts'
import { useUploading } from '@/components/useUploading.ts'
import { chooseFiles, PICTURES } from '@/platform/files.ts'
import { shrinkPicture } from '@/platform/pictures.ts'
import { hostDialog, showHostToast, toastSuccess, toastWarning } from '@/services/feedback.ts'
import { forceHttpsOss } from '@/services/images.ts'
import { forceHttpsOssInText } from '@/services/tables/texts.ts'
import type { EditingView, Formats } from './editingView.ts'
import { isBlankHtml, isProtectedHtml, isSameBody, pictureLine } from './richBody.ts'
import { partCards } from './textCards.ts'

const MOST = 9 // pictures at a time

/** Photos as small as they are read: nine as cameras make them are 70 MB for each reader. A drawing stays as it is. */
async function readable(files: File[]) {
  const pictures: File[] = []
  // One after the other: a cheap phone's memory holds no two of them
  for (const file of files) pictures.push(file.type === 'image/jpeg' ? await shrinkPicture(file) : file)
  return pictures
}

/**
 * A text being written: `body` is right with every letter, and stays as it came until something is changed. A body that
 * the editing view would take apart is kept: it is shown, and can be added to.
 */
export function useRichText(body: Ref<string>, uploading: Ref<boolean>, appid: () => string) {
  const mode = ref<'writing' | 'kept' | 'adding'>('writing')
  const kept = ref('')
  /** What the editing view holds */
  const written = ref('')
  const cards = ref<string[]>([])
  /** Each text begins with an editing view of its own */
  const round = ref(0)
  let mayLose = false
  /** Changes with the record: what was on its way for the last one is dropped */
  let subject = {}

  const compose = () => kept.value + (isBlankHtml(written.value) ? '' : written.value) + cards.value.join('')
  const tell = () => void (body.value = compose())

  function begin(now: typeof mode.value, text: { keep?: string; write?: string } = {}) {
    mode.value = now
    kept.value = text.keep ?? ''
    written.value = text.write ?? ''
    round.value++
  }

  watch(
    body,
    (html) => {
      if (html === compose()) return // its own
      subject = {}
      cards.value = []
      mayLose = false
      if (isProtectedHtml(html)) begin('kept', { keep: html })
      else begin('writing', { write: html })
    },
    { immediate: true },
  )
  useUploading(uploading)
  onBeforeUnmount(() => void (subject = {}))

  // ---------- The editing view ----------

  const tools = useLoad(() => import('./editingView.ts'))
  watch(mode, (now) => now !== 'kept' && !tools.value && void tools.reload({ quiet: true }), {
    immediate: true,
  })
  const view = shallowRef<EditingView>()
  const formats = shallowRef<Formats>({})

  /** In an empty element; without one the view is gone. */
  function open(host: HTMLElement | null) {
    view.value = undefined
    formats.value = {}
    if (!host || !tools.value) return
    const html = forceHttpsOssInText(written.value)
    const opened = tools.value.openEditingView(host, {
      html,
      placeholder:
        mode.value === 'adding'
          ? '在此输入要追加的文字、重点或插入图片...'
          : '点击直接输入会议介绍、通知正文，支持加粗、标题、标红与光标插图...',
      onInput() {
        written.value = opened.html()
        tell()
      },
      onFormats: (now) => (formats.value = now),
      onPictures: (files) => void upload(files),
    })
    const loses = mode.value === 'writing' && !mayLose && !isSameBody(html, opened.html())
    if (loses) begin('kept', { keep: written.value })
    else view.value = opened
  }

  // ---------- Pictures and cards ----------

  function insert(urls: string[]) {
    if (view.value)
      return view.value.insertPictures(urls.map((src) => ({ src, alt: '会议配图', width: '100%' })))
    const write = written.value + urls.map(pictureLine).join('')
    begin(mode.value === 'kept' ? 'adding' : mode.value, { keep: kept.value, write })
    tell()
  }

  function insertFromLibrary(urls: string[]) {
    if (!urls.length) return
    insert(urls.map(forceHttpsOss))
    toastSuccess(urls.length > 1 ? `已插入 ${urls.length} 张素材` : '图片已插入正文')
  }

  const upload = useAction(
    async (pasted?: File[]) => {
      const meant = subject
      const files = pasted ?? (await chooseFiles({ accept: PICTURES, multiple: true }))
      const { urls } = await uploadPictures(await readable(files.slice(0, MOST)), appid())
      if (!urls.length || subject !== meant) return false
      insert(urls)
      const missing = files.length - urls.length
      if (missing) toastWarning(`已插入 ${urls.length} 张图片，${missing} 张未上传`)
      else toastSuccess(urls.length > 1 ? `已插入 ${urls.length} 张图片` : '图片已插入正文')
    },
    { failed: '上传失败', lock: uploading },
  )

  function addCard(html: string) {
    cards.value.push(html)
    tell()
  }
  function removeCard(index: number) {
    cards.value.splice(index, 1)
    tell()
  }

  // ---------- From one mode to another ----------

  const add = () => begin('adding', { keep: kept.value })

  async function showKept() {
    const question = {
      title: '返回原文预览',
      content: '当前已输入追加内容，返回后将放弃本次追加草稿，确定吗？',
    }
    if (!isBlankHtml(written.value) && !(await hostDialog.confirm(question))) return
    begin('kept', { keep: kept.value })
    tell()
  }

  async function editKept() {
    const question = {
      title: '进入全文富文本编辑',
      content: '原正文含电脑端特殊链接/卡片或表格，进入全文富文本编辑后这些特殊块可能被简化。是否继续？',
      confirmText: '继续编辑',
    }
    if (!(await hostDialog.confirm(question))) return
    const parted = partCards(kept.value)
    cards.value.unshift(...parted.cards)
    mayLose = true
    begin('writing', { write: parted.text })
  }

  async function clear() {
    if (!compose()) return showHostToast('当前正文已为空')
    const question = {
      title: '清空正文内容',
      content: '确定清空当前全部正文与配图吗？清空后可直接上传新图片或重新输入（点底部「保存修改」后生效）。',
      confirmText: '确认清空',
      tone: 'danger',
    } as const
    if (!(await hostDialog.confirm(question))) return
    cards.value = []
    begin('writing')
    tell()
    toastSuccess('已清空，可上传新图片')
  }

  return reactive({
    mode,
    kept: computed(() => forceHttpsOssInText(kept.value)),
    cards,
    round,
    tools,
    open,
    /** Absent until there is something to write in */
    view,
    formats,
    insertFromLibrary,
    upload,
    addCard,
    removeCard,
    add,
    showKept,
    editKept,
    clear,
  })
}
