import { isOutage } from '@/services/request.ts'

/**
 * Marks a write, so that the server carries it out once: the same content keeps its id, or its repeat token, until a
 * reply has come. Without one nothing is sent, and `missing` says so.
 */
export function useRequestId(make: () => string | Promise<string>, missing = '防重令牌获取失败，请稍后重试') {
  let kept: { content: string; id: string } | undefined

  return async <Reply>(content: unknown, write: (id: string) => Promise<Reply>): Promise<Reply> => {
    const text = JSON.stringify(content)
    if (text !== kept?.content) kept = { content: text, id: await make() }
    const { id } = kept
    try {
      if (!id) throw new Error(missing)
      const reply = await write(id)
      kept = undefined
      return reply
    } catch (error) {
      if (!isOutage(error)) kept = undefined
      throw error
    }
  }
}
