import { reactive, ref } from 'vue'
import { sharedByPage } from '@/components/page/sharedByPage.ts'
import { useChat } from './useChat.ts'
import { useDirector } from './useDirector.ts'
import { useHalls } from './useHalls.ts'
import { useNewHall } from './useNewHall.ts'
import { usePush } from './usePush.ts'
import { useSignGate } from './useSignGate.ts'

/** The director's console: joins what acts on the halls. */
function createLiveStream() {
  const halls = useHalls()
  /** Sheets stay with the hall that they were opened for */
  const sheet = ref<{ kind: 'replays' | 'tabs'; hall: NonNullable<typeof halls.chosen> }>()
  return reactive({
    halls,
    sheet,
    director: useDirector(halls),
    chat: useChat(halls),
    gate: useSignGate(halls),
    push: usePush(halls),
    newHall: useNewHall(halls),
  })
}

export const { start: startLiveStream, use: useLiveStream } = sharedByPage(createLiveStream)
