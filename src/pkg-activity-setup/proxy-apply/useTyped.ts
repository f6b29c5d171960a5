import { shallowRef } from 'vue'

/** All that was written, each with the name of its field. Switches and codes are only tapped, and soon tapped again. */
function textsIn(fields: unknown, name = ''): string[] {
  if (fields instanceof File) return [fields.name]
  if (typeof fields === 'string') return fields.trim() ? [`${name} ${fields}`] : []
  return Object.entries(Object(fields)).flatMap(([key, field]) => textsIn(field, key))
}

/** Much of what was typed stays in its fields for the next registration: once it was sent, it isn't half-written. */
export function useTyped(fields: () => unknown) {
  const before = shallowRef(textsIn(fields()))
  return {
    isTouched: () => textsIn(fields()).some((text) => !before.value.includes(text)),
    settle: () => void (before.value = textsIn(fields())),
  }
}
