/*
 * Checks what the popup keeps and when it closes: the data handed to its slot from one opening to
 * the next, and taps on its overlay while a field has the focus.
 */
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

test('a tap beside a field that is being typed into puts the keyboard away, and the next one closes the panel', async () => {
  const slots = { default: '<input aria-label="姓名" />' }
  const popup = mount(QnPopup, { props: { show: true }, slots, attachTo: document.body })
  const field = popup.get('input')
  const tapBeside = async () => {
    const beside = popup.get('.van-overlay')
    await beside.trigger('pointerdown')
    // A browser moves the focus by itself between these two events, but triggered ones don't. At
    // the click the field is no longer focused, so only the pointerdown can tell that someone was
    // typing.
    field.element.blur()
    await beside.trigger('click')
    return popup.emitted('update:show')?.length ?? 0
  }
  field.element.focus()
  await field.setValue('王先生')
  // The counts are running totals: no request to close after the first tap, one after the second.
  expect([await tapBeside(), await tapBeside()]).toEqual([0, 1])
})
