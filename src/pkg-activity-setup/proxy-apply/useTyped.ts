import { shallowRef } from 'vue'
import { copyOf, isSame } from '@/components/formMerge.ts'

/** Much of what was typed stays in its fields for the next registration: once it was sent, it isn't half-written. */
export function useTyped(fields: () => unknown) {
  const before = shallowRef(copyOf(fields()))
  return {
    isTouched: () => !isSame(before.value, fields()),
    settle: () => void (before.value = copyOf(fields())),
  }
}
