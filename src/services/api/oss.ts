import { apiUpload } from '../files.ts'
import { apiGet, apiPost, optionsOf, type At, type Params } from '../request.ts'
import { exactTenant, silent } from './options.ts'

/** The library of uploaded files. */
export const listOssFiles = (query: Params, at?: At) => apiGet('/sys/oss/list', query, silent, at)
export const uploadOssFile = (filePath: string, at?: At) =>
  apiUpload('/sys/oss/upload', filePath, 'file', undefined, optionsOf(exactTenant(at)))
export const deleteOssFiles = (ids: string[], at?: At) => apiPost('/sys/oss/delete', ids, undefined, at)
