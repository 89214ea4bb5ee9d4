import { createApp, h } from 'vue'
createApp({ render: () => h('p', 'Quorvix') }).mount('#app')
