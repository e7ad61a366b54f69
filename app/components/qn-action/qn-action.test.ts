/*
 * Mounts the action sheet with a real store and changes the user's level to see which entries
 * remain and what a tap emits.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, test } from 'vitest'
import { useStore } from '#app/store/index.ts'
import QnAction from './qn-action.vue'

test('each level sees its own entries, and a tap hands back the right one', async () => {
  // Text and number differ here: '0' limits an entry to level 0, while the number 0 shows it to
  // everybody, as does a missing permission.
  const list = [
    { name: '仅员工', permission: '0' },
    { name: '所有人', permission: 0 },
    { name: '仅店长', permission: '1', value: 'a:b' },
    { name: '关闭桌台' },
  ]
  const sheet = mount(QnAction, { props: { list, show: true }, global: { plugins: [createPinia()] } })
  const names = async (level?: 0 | 1) => {
    useStore().setUserInfo(level === undefined ? {} : { level })
    await flushPromises()
    return sheet.findAll('.entry').map((entry) => entry.text())
  }
  expect(await names()).toEqual(['所有人', '关闭桌台'])
  expect(await names(0)).toEqual(['仅员工', '所有人', '关闭桌台'])
  expect(await names(1)).toEqual(['所有人', '仅店长', '关闭桌台'])
  await sheet.findAll('.entry')[1]!.trigger('click')
  // The second visible entry is the third of the list, so a position among the visible ones would
  // hand back the wrong one.
  expect(sheet.emitted('select')).toEqual([[list[2]]])
  expect(sheet.emitted('update:show')).toEqual([[false]])
})
