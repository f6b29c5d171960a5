/*
 * `still` reads again and compares with what `ask` remembered: 5 against 5 passes, 5 against 4
 * throws words built from both.
 */
import { expect, it } from 'vitest'
import { useAgreed } from './useAgreed.ts'

it('stops a write where what its question named has changed', async () => {
  let stock = 5
  const read = async (id: string) => ({ id, stock })
  const agreed = useAgreed(read, (then, now) => `由 ${then.stock} 变为 ${now.stock}`)
  await agreed.ask('7')
  expect(await agreed.still('7')).toEqual({ id: '7', stock: 5 })
  stock = 4
  await expect(agreed.still('7')).rejects.toThrow('由 5 变为 4')
})
