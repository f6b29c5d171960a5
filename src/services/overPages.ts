import { ref, shallowRef } from 'vue'
import type { ImagePreview } from './imagePreview.ts'

// What lies over a page. Every page watches these: they bring none of the code behind them

/** The full-screen preview that is open; its page draws it. */
export const imagePreview = shallowRef<ImagePreview>()

/** Whether staff are asked for an update, and have to take it. */
export const updateAsked = ref<'may' | 'must'>()
