import { type At } from '../request.ts'
import { read } from './options.ts'

/** A save that carries this one-time token as `repeatToken` is applied once. Empty: the server gave none, so don't save. */
export async function createRepeatToken(at: At) {
  const { result, token, data } = await read<Record<'result' | 'token' | 'data', unknown>>(
    '/common/createToken',
    undefined,
    at,
  )
  return [result, token, data].map((text) => String(text ?? '').trim()).find(Boolean) ?? ''
}
