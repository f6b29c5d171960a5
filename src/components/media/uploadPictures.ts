import { uploadOssFile } from '@/services/api/oss.ts'
import { extractUploadUrl } from '@/services/files.ts'
import { forceHttpsOss } from '@/services/images.ts'
import { isUnconfirmed } from '@/services/request.ts'

/**
 * Into a tenant's file library, in their order. One that fails is left out; rejects if none gets through. `unsure`: it
 * may have been stored all the same.
 */
export async function uploadPictures(files: File[], appid?: string) {
  const urls: string[] = []
  let fault: unknown
  let unsure = false
  for (const file of files) {
    try {
      const url = extractUploadUrl(await uploadOssFile(file, appid))
      if (!url) throw new Error('上传成功但未返回文件地址')
      urls.push(forceHttpsOss(url))
    } catch (error) {
      fault = error
      unsure ||= isUnconfirmed(error)
    }
  }
  if (!urls.length && fault) throw fault
  return { urls, unsure }
}
