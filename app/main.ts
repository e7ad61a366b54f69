import { createPinia } from 'pinia'
import { createApp, watch } from 'vue'
import App from './App.vue'
import { fetchDialogs } from './bridge/dialogs.ts'
import { launch } from './launch.ts'
import { shell } from './composables/global.ts'
import { splash } from './router/known-pages.ts'
import { openApp } from './router/index.ts'
import { top } from './router/stack.ts'
import './theme.css'
import './base.css'
import './splash.css'

const app = createApp(App).use(createPinia()).use(shell)
launch()
void openApp().then(() => setTimeout(fetchDialogs, 500))
app.mount('#app')
watch(top, (page) => page?.path === splash || document.getElementById('splash')?.remove())

// The build brings these styles along with the first component that needs them; the dev server has to be told.
if (import.meta.env.DEV) void import('vant/lib/index.css')
