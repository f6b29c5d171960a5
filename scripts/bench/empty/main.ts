import { createApp, h } from 'vue'

/** The least that a Vue page can be: what the console's first page is compared with. */
createApp(() => h('button', { class: 'main' }, '登录')).mount('#app')
