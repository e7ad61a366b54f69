import { createPinia } from 'pinia'
import { createApp } from 'vue'
import App from './App.vue'
import { launch } from './launch.ts'
import { shell } from './mixins/index.ts'
import { router } from './router/index.ts'
import './theme.css'

const app = createApp(App).use(createPinia()).use(shell)
launch()
app.use(router).mount('#app')
