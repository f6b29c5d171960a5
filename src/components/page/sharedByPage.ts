import { inject, provide, type InjectionKey } from 'vue'

/** What a page starts, and all its parts use. */
export function sharedByPage<State>(create: () => State) {
  const key: InjectionKey<State> = Symbol(create.name)
  return {
    start() {
      const state = create()
      provide(key, state)
      return state
    },
    use: () => inject(key)!,
  }
}
