import { reactive, computed } from 'vue'
import { chooseAction } from '@/services/feedback.ts'
import { chooseAndUpload } from '@/services/files.ts'
import { fileNameFromUrl } from '@/services/format/fileName.ts'
import { forceHttpsOss } from '@/services/images.ts'
import type { LibraryPick } from './media/useLibraryPick.ts'
import { sayFailure, useAction, type ActionOptions } from './useAction.ts'

interface InvoiceFile {
  url: string
  name: string
}

interface InvoiceFileOptions<Args extends unknown[]> extends Omit<ActionOptions<Args>, 'ask'> {
  library: LibraryPick
  /** Of the library's sheet */
  title?: string
  /** Whose it is, where a list has many */
  whose?: (...args: Args) => string
  /** What becomes of it; it gets along what `choose` was called with */
  take: (file: InvoiceFile, ...args: Args) => unknown
}

/** An invoice is uploaded or taken from the library, then handed on, as one action. */
export function useInvoiceFile<Args extends unknown[]>(options: InvoiceFileOptions<Args>) {
  const { library, title = '从云素材库选择电子发票', whose, take, ...others } = options

  /** It says its own failure: nothing has been handed on yet, whatever became of the reply. */
  async function upload() {
    const extensions = ['pdf', 'jpg', 'jpeg', 'png']
    const stored = await chooseAndUpload({ extensions, appidOverride: library.appid() }).catch(
      (error: unknown) => void sayFailure(error, '发票上传失败'),
    )
    return stored && { url: forceHttpsOss(stored.url), name: stored.fileName }
  }

  const hand = useAction(async (chosen: string | undefined, ...args: Args) => {
    const fromLibrary = chosen && { url: chosen, name: fileNameFromUrl(chosen, '电子发票.pdf') }
    const file = fromLibrary || (await upload())
    return file ? take(file, ...args) : false
  }, others)

  async function choose(...args: Args): Promise<boolean> {
    if (hand.busy) return false
    const source = await chooseAction({
      ...(whose && { title: '上传电子发票', subtitle: whose(...args) }),
      actions: [
        {
          label: '上传本地 PDF / 图片',
          desc: whose && '从手机相册或文件选择电子发票',
          icon: 'upload',
        },
        {
          label: '从云素材库选择 PDF / 图片',
          desc: whose && '复用已上传至 OSS 的 PDF / 图片',
          icon: 'folder',
        },
      ],
    })
    if (source === 0) return hand(undefined, ...args)
    const chosen = source === 1 && (await library.pick({ title, acceptType: 'all' }))
    return chosen ? hand(chosen, ...args) : false
  }

  return reactive({ choose, busy: computed(() => hand.busy) })
}
