/*
 * Mounts the employee picker over a mocked staff request and drives it as a user does: tick boxes,
 * press "确定", read what `getList` emitted. `open` sets the good answer, opens the sheet and hands
 * out the helpers. The request mock is shared by the tests, so an answer stays in force until it
 * is set anew, by a test or by the next `open`.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import type { Account } from '#contract/staff.ts'
import QnSelectEmployee from './qn-select-employee.vue'

const account = (id: number, department_type: string, department_name: string, name: string) =>
  ({ id, name, department_name, department_type }) as Account
/**
 * One person for each department type from 0 to 2, and one with an empty type, who stands under
 * "其他". The ":" in the first name is also the sign between the parts of a person's value, so
 * "服务员_王:芳:1:0" can't be split at its first ":".
 */
const staff = [
  account(1, '0', '服务员', '王:芳'),
  account(2, '1', '厨师', '孙磊'),
  account(3, '2', '店长', '林秀英'),
  account(4, '', '', '郑新'),
]
/**
 * `vi.mock` is moved above the imports, so the function it hands out has to be made earlier still,
 * by `vi.hoisted`.
 */
const reqUserListEmployee = vi.hoisted(() => vi.fn())
vi.mock('#app/api/staff.ts', () => ({ reqUserListEmployee }))

async function open(props: { multi?: boolean; maxSize?: number } = {}) {
  reqUserListEmployee.mockResolvedValue({ code: 0, data: staff })
  const sheet = mount(QnSelectEmployee, { props, attachTo: document.body, global: { mocks: { CDN_URL: '' } } })
  sheet.vm.open()
  await flushPromises()
  const tap = async (...names: string[]) => {
    // One tap after another, each with its redraw awaited, because with a limit the order decides
    // who gets in. A label begins with the department's name, hence `endsWith`.
    for (const name of names)
      await sheet
        .findAll('[role=checkbox]')
        .find((box) => box.text().endsWith(name))!
        .trigger('click')
  }
  const confirm = () =>
    sheet
      .findAll('button')
      .find((button) => button.text() === '确定')!
      .trigger('click')
  return { sheet, tap, confirm, results: () => sheet.emitted('getList')?.map(([choice]) => choice) }
}

test('several people: exactly who is ticked, from all departments together, up to the limit', async () => {
  const { sheet, tap, confirm, results } = await open({ multi: true, maxSize: 3 })
  await confirm()
  await tap('芳', '孙磊', '林秀英', '郑新')
  await confirm()
  // 郑新 was the fourth tap with a limit of 3 and got no tick. Taking 孙磊 away leaves two, so this
  // time there is room.
  await tap('孙磊', '郑新')
  await confirm()
  expect(results()).toEqual([
    [],
    ['服务员_王:芳:1:0', '厨师_孙磊:2:1', '店长_林秀英:3:2'],
    ['服务员_王:芳:1:0', '店长_林秀英:3:2', '郑新:4:'],
  ])
  expect(sheet.emitted('getList')![2]![1]).toEqual([staff[0], staff[2], staff[3]])
})

test('one person: a search does not leave the one before ticked, and the choice is there the next time', async () => {
  const { sheet, tap, confirm, results } = await open()
  await confirm()
  await tap('芳')
  await sheet.get('input').setValue('孙')
  await tap('孙磊')
  await confirm()
  sheet.vm.open()
  await flushPromises()
  // The keyword "孙" is gone when the sheet opens again, while the choice made under it remains.
  expect(sheet.get('input').element.value).toBe('')
  await confirm()
  expect(results()).toEqual([
    { name: '', id: '' },
    { name: '厨师_孙磊', id: '2' },
    { name: '厨师_孙磊', id: '2' },
  ])
})

test('a page that waits gets the people, or nobody when the sheet is closed; a failure says so', async () => {
  const { sheet, tap, confirm } = await open({ multi: true })
  // Not awaited here: the promise settles only when the sheet is confirmed or closed, which
  // happens further down.
  const chosen = sheet.vm.choose()
  await flushPromises()
  await tap('孙磊')
  await confirm()
  expect(await chosen).toEqual([staff[1]])

  reqUserListEmployee.mockResolvedValue({ code: 1, data: '请求错误，请稍后重试' })
  const closed = sheet.vm.choose()
  await flushPromises()
  expect(sheet.text()).toContain('请求错误，请稍后重试')
  sheet.vm.close()
  expect(await closed).toEqual([])
})

test('whoever is ticked while the list comes again stays so, also without it', async () => {
  const { sheet, tap, confirm, results } = await open()
  await tap('孙磊')
  await confirm()
  // The answer is held back, so that the tap on 芳 falls between the request and its list.
  const { promise, resolve } = Promise.withResolvers()
  reqUserListEmployee.mockReturnValue(promise)
  sheet.vm.open({ id: 2 })
  await flushPromises()
  await tap('芳')
  resolve({ code: 0, data: staff })
  await flushPromises()
  await confirm()

  reqUserListEmployee.mockResolvedValue({ code: 1, data: '请求错误，请稍后重试' })
  sheet.vm.open()
  await flushPromises()
  await confirm()
  // The first result, 孙磊, is skipped. The two others are both 芳: after the late list, and after a
  // request that failed.
  expect(results()!.slice(1)).toEqual([
    { name: '服务员_王:芳', id: '1' },
    { name: '服务员_王:芳', id: '1' },
  ])
})
