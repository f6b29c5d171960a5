import { apiGet, p, type Params } from '../request.ts'
import { silent } from './options.ts'

const COUNTRY = '100000'

/** The cities of a province */
export const listRegionChildren = (id: string) =>
  apiGet<{ list?: Params[] }>(p`/sys/region/pid/${id}`, undefined, silent)
export const listProvinces = () => listRegionChildren(COUNTRY)
