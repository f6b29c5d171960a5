import { inject, provide, type InjectionKey } from 'vue'

/** What a page starts, and all its parts use. */
export function sharedByPage<State, Args extends unknown[]>(create: (...args: Args) => State) {
  const key: InjectionKey<State> = Symbol(create.name)
  return {
    start(...args: Args) {
      const state = create(...args)
      provide(key, state)
      return state
    },
    use: () => inject(key)!,
  }
}
