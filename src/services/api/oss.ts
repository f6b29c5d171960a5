import { apiUpload } from '../files.ts'
import { apiPost, type At, type PageResult, type Params } from '../request.ts'
import { exactTenant, read } from './options.ts'

// The library of uploaded files

export interface OssRecord {
  id?: string | number | null
  url?: string | null
  /** What it was called stands here or in `name`, if anywhere */
  fileName?: string | null
  name?: string | null
  createDate?: string | null
}

export const listOssFiles = (query: Params, at: At) =>
  read<{ page?: PageResult<OssRecord> }>('/sys/oss/list', query, at)
export const uploadOssFile = (file: File, at: At) =>
  apiUpload('/sys/oss/upload', file, undefined, undefined, exactTenant(at))
export const deleteOssFiles = (ids: string[], at: At) => apiPost('/sys/oss/delete', ids, undefined, at)
