import { defineAsyncComponent, h, ref, type AsyncComponentLoader, type Component } from 'vue'
import PartArriving from './PartArriving.vue'
import SheetArriving from './SheetArriving.vue'

const AGAIN = 3000 // ms until a lost file is asked for again, longer each time
/** After so many it may never come, for its build may have been replaced: that is said, with a key to restart. */
const TRIES = 2

/** A tab or a panel whose script loads when it first shows. A weak line is said, and a lost file asked for again. */
export function loadLater<Part extends Component>(
  loader: AsyncComponentLoader<Part>,
  arriving: Component = PartArriving,
) {
  const lost = ref(false)
  return defineAsyncComponent({
    loader,
    delay: 300,
    loadingComponent: () => h(arriving, { lost: lost.value }),
    onError(_reason, retry, _fail, tries) {
      lost.value = tries >= TRIES
      setTimeout(retry, AGAIN * Math.min(tries, 20))
    },
  })
}

/** The same for what lies over the page. */
export const loadSheet = <Sheet extends Component>(loader: AsyncComponentLoader<Sheet>) =>
  loadLater(loader, SheetArriving)
