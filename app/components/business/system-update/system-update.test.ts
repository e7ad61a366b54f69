/*
 * Mounts the update popup and follows its buttons: first through a download that fails and is
 * repeated, then through putting the update off. The network is a stubbed fetch, which is removed
 * after each test.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import SystemUpdate from './system-update.vue'

afterEach(() => void vi.unstubAllGlobals())

test('a download that fails can be tried again or left', async () => {
  // Used up in order: the 404 makes the first download throw, the second reply has a body to read
  // to its end. A third request would be rejected.
  const answers = [new Response('', { status: 404 }), new Response('new version')]
  vi.stubGlobal('fetch', async () => answers.shift() ?? Promise.reject(new TypeError('offline')))
  const popup = mount(SystemUpdate, { global: { mocks: { CDN_URL: '/' } } })
  popup.vm.setUpdateInfo({ update: true, url: '/app/', force: true, full: 0, description: ['更快', '更稳'] })
  popup.vm.open()
  await flushPromises()
  const buttons = () => popup.findAll('button').map((button) => button.text())
  const tap = async (text: string) => {
    await popup
      .findAll('button')
      .find((button) => button.text() === text)!
      .trigger('click')
    await flushPromises()
  }

  expect(popup.findAll('li').map((line) => line.text())).toEqual(['1. 更快', '2. 更稳'])
  // With force set there is no button to put the update off; a way out appears after the failure.
  expect(buttons()).toEqual(['立即更新'])
  await tap('立即更新')
  expect(buttons()).toEqual(['关闭', '重新尝试'])
  await tap('重新尝试')
  expect(buttons()).toEqual(['更新成功, 点击重启'])
})

test('who puts the update off goes on with the old version', async () => {
  const popup = mount(SystemUpdate, { global: { mocks: { CDN_URL: '/' } } })
  popup.vm.open()
  await flushPromises()
  await popup.get('button').trigger('click')
  expect(popup.emitted('close')).toHaveLength(1)
})
