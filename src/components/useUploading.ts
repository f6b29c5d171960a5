import { computed, inject, onBeforeUnmount, provide, shallowReactive, type InjectionKey, type Ref } from 'vue'

const fieldsKey: InjectionKey<Set<Ref<boolean>>> = Symbol('fields that upload')

/** For a sheet: a field in it is still sending a picture. Its wanted key waits, else it would leave that out. */
export function useFieldUploads() {
  const fields = shallowReactive(new Set<Ref<boolean>>())
  provide(fieldsKey, fields)
  return computed(() => [...fields].some(({ value }) => value))
}

/** For a field: its sheet knows while a picture is on its way. */
export function useUploading(uploading: Ref<boolean>) {
  const fields = inject(fieldsKey, undefined)
  fields?.add(uploading)
  onBeforeUnmount(() => {
    fields?.delete(uploading)
    uploading.value = false // nothing can be said later
  })
}
