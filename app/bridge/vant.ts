import { createApp, h, reactive } from 'vue'
import { Toast } from 'vant'
import 'vant/lib/index.css'

export { closeDialog, showDialog, showImagePreview, showToast } from 'vant'

/** The loading mark has a place of its own: a message neither takes it away nor goes with it. */
export const mark = reactive({ show: false, message: '', position: 'middle' as 'middle' | 'bottom' })

/** What is written here is read out to those who listen: it has to be there before the first message. */
export const heard = document.body.appendChild(document.createElement('div'))
heard.setAttribute('role', 'status')

createApp(() => h(Toast, { ...mark, type: 'loading', duration: 0, forbidClick: true, teleport: 'body' })).mount(
  document.createElement('div'),
)
