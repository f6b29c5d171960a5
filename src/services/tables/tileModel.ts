/**
 * What a microsite tile opens: a route of the attendee site with its query, as a JSON text. The site puts the
 * conference's id in place of "${activityId}". Texts are compared as they stand, blanks included.
 */
export function tileModelOf(route: string, placeId = '') {
  const place = placeId && `,"placeId": ${JSON.stringify(placeId)}`
  return `{"name": "${route}","query": {"id": "\${activityId}"${place}}}`
}

/** Check-in, at one venue if there is an id. */
export const buildSignTileModel = (placeId?: string | number | null) =>
  tileModelOf('applySign', String(placeId ?? '').trim())

/** Models come as the stored text or already parsed. Old tiles hold anything. */
function read(model: unknown): { name?: unknown; query?: unknown } {
  try {
    return Object(typeof model === 'string' ? JSON.parse(model) : model)
  } catch {
    return {}
  }
}

export const parseTileRouteName = (model: unknown) => String(read(model).name ?? '')

/** The venue that a check-in tile is bound to. */
export function parseTileSignPlaceId(model: unknown): string {
  const { name, query } = read(model)
  return name === 'applySign' ? String(Object(query).placeId ?? '').trim() : ''
}

const opens = (model: unknown, ...routes: string[]) =>
  typeof model === 'string'
    ? routes.some((route) => model.includes(route))
    : routes.includes(parseTileRouteName(model))

export const isSignTileModel = (model: unknown) => opens(model, 'applySign')
export const isScheduleTileModel = (model: unknown) =>
  opens(model, 'schedulesIndex', 'schedulesIndexModern', 'schedulesIndexNew')
export const isMerchantTileModel = (model: unknown) =>
  opens(model, 'merchantIndex', 'merchantIndexNew', 'merchantNewIndex')
