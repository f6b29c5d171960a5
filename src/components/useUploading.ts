import { computed, inject, onBeforeUnmount, provide, shallowReactive, type InjectionKey, type Ref } from 'vue'

interface PictureField {
  uploading: Ref<boolean>
  /** Holds a picture that didn't get through, and that nobody else asks about */
  hasUnsent: () => boolean
}

const fieldsKey: InjectionKey<Set<PictureField>> = Symbol('fields that upload')

/** For a sheet: what its fields still have to send. Its wanted key would leave that out. */
export function useFieldUploads() {
  const fields = shallowReactive(new Set<PictureField>())
  provide(fieldsKey, fields)
  return {
    uploading: computed(() => [...fields].some((field) => field.uploading.value)),
    hasUnsent: computed(() => [...fields].some((field) => field.hasUnsent())),
  }
}

/** For a field: its sheet knows while a picture is on its way, or hasn't got through. */
export function useUploading(uploading: Ref<boolean>, hasUnsent = () => false) {
  const field = { uploading, hasUnsent }
  const fields = inject(fieldsKey, undefined)
  fields?.add(field)
  onBeforeUnmount(() => {
    fields?.delete(field)
    uploading.value = false // nothing can be said later
  })
}
