/*
 * Looks up regions by their parent's id; provinces are the children of `COUNTRY`.
 */
import { p, type Params } from '../request.ts'
import { read } from './options.ts'

const COUNTRY = '100000'

/** The cities of a province */
export const listRegionChildren = (id: string) =>
  read<{ list?: Params[] }>(p`/sys/region/pid/${id}`, undefined)
export const listProvinces = () => listRegionChildren(COUNTRY)
