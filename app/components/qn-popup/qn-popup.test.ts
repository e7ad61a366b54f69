import { mount } from '@vue/test-utils'
import { nextTick } from 'vue'
import { expect, test } from 'vitest'
import QnPopup from './qn-popup.vue'

test('the record of the last opening stays until another takes its place', async () => {
  const popup = mount(QnPopup, { slots: { default: '<template #default="{ data }">{{ data }}</template>' } })
  const shown = async (options?: { data: string }) => {
    popup.vm.open(options)
    await nextTick()
    const text = popup.text()
    popup.vm.close()
    await nextTick()
    return text
  }
  expect([await shown({ data: '红烧肉' }), await shown(), await shown({ data: '清蒸鱼' })]).toEqual([
    '红烧肉',
    '红烧肉',
    '清蒸鱼',
  ])
})
