import { createApp } from 'vue'
import '@/components/look.css'
import GuideTrial from './GuideTrial.vue'

/** With `npm run dev`, at /scripts/guide/: any hall, and a guest's way to the own seat. No build contains it. */
createApp(GuideTrial).mount('#app')
