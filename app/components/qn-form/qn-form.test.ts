/*
 * Drives a mounted form as a user would, by typing, tapping and confirming, and checks what
 * reaches the model and what the rows show. The tests go through `form`, which makes rows and
 * model reactive and returns helpers that find controls by their visible text. No server is asked:
 * uploads go to a mock shared by the whole file, and the list that loads gets its answers from a
 * mock in its own test.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { createApp, effectScope, reactive, ref } from 'vue'
import { readChineseDigits } from '#app/bridge/keyboard.ts'
import { useRecord } from '#app/composables/record.ts'
import type { Held } from './choices.ts'
import type { FormRow } from './form.ts'
import QnForm from './qn-form.vue'

/**
 * Vitest moves `vi.mock` above the imports, so the function it hands out has to be hoisted too; a
 * plain constant would not be initialised yet.
 */
const uploadFile = vi.hoisted(() => vi.fn())
vi.mock('#app/api/upload.ts', () => ({ uploadFile }))

type Model = Record<string, Held>

/**
 * Tests must read and change the returned proxies, not the objects they passed in: a change to a
 * raw row would not make the form render again.
 */
function form(model: Model, rows: FormRow<Model>[]) {
  const formData = reactive(rows)
  const formModel = reactive(model)
  const wrapper = mount(QnForm, {
    props: { formData: formData as FormRow<object>[], formModel },
    global: { plugins: [createPinia()], mocks: { CDN_URL: '' } },
  })
  const open = async (label: string) => {
    // Goes from the label to its control by the id in `for`. Written as an attribute selector, the
    // id needs no escaping.
    const { htmlFor } = wrapper.findAll('label').find((one) => one.text() === label)!.element
    await wrapper.get(`[id="${htmlFor}"]`).trigger('click')
    await flushPromises()
  }
  // Where several buttons carry the same text, the last one in the document is tapped.
  const tap = (name: string) =>
    wrapper
      .findAll('button')
      .findLast((button) => button.text() === name)!
      .trigger('click')
  return { wrapper, formData, formModel, open, tap }
}

test('a comma in an amount is judged when the field is left', async () => {
  readChineseDigits()
  const { wrapper, formModel } = form({}, [{ type: 'amount', name: 'amount', label: '金额' }])
  // Events bubble up to `document` only from an element that is attached to it.
  document.body.append(wrapper.element)
  const field = wrapper.get('input')
  for (const [typed, amount] of Object.entries({
    '28,5': '28.5',
    '1,234': '1234',
    '1，234。5': '1234.5',
    '3,50': '3.50',
  })) {
    // Typed character by character, because "1,234" passes through "1,23", which looks like a
    // decimal comma. Only the finished text can tell: three digits after the comma make it a
    // separator of thousands, one or two make it a decimal point.
    for (let end = 1; end <= typed.length; end++) await field.setValue(typed.slice(0, end))
    await field.trigger('blur')
    expect([formModel.amount, field.element.value]).toEqual([amount, amount])
  }
  wrapper.unmount()
})

test('every type of row writes its value to the model and shows it, and touches no other row', async () => {
  const columns = [1, 2].map((id) => ({ id, title: `选项${id}` }))
  const list = [
    { name: '男', value: 1 },
    { name: '女', value: 0 },
  ]
  // The starting values matter. `cards` holds a code as text although the choices have numbers,
  // and `since` holds a number, so its day is written in seconds, while `end` starts empty and
  // gets a text.
  const { wrapper, formModel, open, tap } = form({ cards: ['1'], since: 0 }, [
    { type: 'amount', name: 'amount', label: '金额' },
    { type: 'textarea', name: 'remark', label: '备注' },
    { type: 'radio', name: 'kind', range: [{ name: '业绩类', value: 0 }] },
    { type: 'checkbox', name: 'cards', range: { 0: '特惠卡', 1: '储值卡' } },
    { type: 'switch', name: 'open', label: '开关' },
    { type: 'select', name: 'first', label: '甲', columns },
    { type: 'select', name: 'second', label: '乙', columns },
    { type: 'action', name: 'gender', label: '性别', list },
    { type: 'action', name: 'married', label: '婚姻状况', list: ['未婚', '已婚'] },
    { type: 'date', name: 'start', label: '开始', value: new Date(2024, 4, 1).getTime() },
    { type: 'date', name: 'end', label: '结束', placeholder: '请选择', value: '2024-05-31' },
    { type: 'date', name: 'since', label: '入职', value: '2024-05-02' },
    { type: 'date-range', label: '范围', rangeKey: ['from', 'to'] },
  ])
  // The row `start` has no day yet and shows the month of its milliseconds.
  expect(wrapper.text()).toContain('2024-05')

  // The minus is dropped and the third decimal cut off, not rounded: 12.56 rather than 12.57.
  await wrapper.get('input').setValue('-12.567')
  await wrapper.get('textarea').setValue('少辣')
  await wrapper.get('textarea').setValue('')
  await wrapper.get('[role=radio]').trigger('click')
  // The first box is code 0. It is added behind the card already held, whose text '1' becomes the
  // number 1, which gives [1, 0].
  await wrapper.get('[role=checkbox]').trigger('click')
  await wrapper.get('[role=switch]').trigger('click')
  await open('乙')
  await wrapper.findAll('[role=option]')[1]!.trigger('click')
  await open('性别')
  await tap('女')
  await open('婚姻状况')
  await tap('已婚')
  // Confirmed without turning the wheels, so each picker has to start at the `value` of its row.
  for (const label of ['结束', '入职']) {
    await open(label)
    await wrapper.findAll('.van-picker__confirm').at(-1)!.trigger('click')
  }
  await open('范围')
  // Months count from 0, so this is 28 February to 1 March, across the leap day of 2024.
  wrapper.getComponent({ name: 'van-calendar' }).vm.$emit('select', [new Date(2024, 1, 28), new Date(2024, 2, 1)])
  await wrapper.findAll('form').at(-1)!.trigger('submit')
  await flushPromises()

  // The rows `first` and `start` were not touched, so any value under their names would fail here,
  // even though `first` shares its columns with `second`.
  expect(formModel).toEqual({
    amount: '12.56',
    remark: '',
    kind: 0,
    cards: [1, 0],
    open: true,
    second: 2,
    gender: 0,
    married: '已婚',
    end: '2024-05-31',
    since: new Date(2024, 4, 2).getTime() / 1000,
    from: '2024-02-28',
    to: '2024-03-01',
  })
  for (const shown of ['选项2', '女', '已婚', '2024-05-31', '2024-05-02', '2024-02-28~2024-03-01'])
    expect(wrapper.text()).toContain(shown)
})

test('hidden rows and unknown types take no room, and follow their description', async () => {
  const { wrapper, formData } = form({}, [
    { type: 'input', name: 'amount', label: '业绩金额' },
    { type: 'other' as 'method', label: '其他' },
    { type: 'method', label: '菜品清单', placeholder: '请选择', hide: true },
  ])
  expect(wrapper.findAll('label').map((label) => label.text())).toEqual(['业绩金额'])
  Object.assign(formData[2]!, { hide: false, value: '已选择2道菜' })
  await flushPromises()
  expect(wrapper.text()).toContain('已选择2道菜')
})

test('a list that failed to load is no empty one: a tap tries again, and one that came too early opens it', async () => {
  const there = { code: 0, data: [{ id: 7, name: '凉菜间' }] }
  const answer = Promise.withResolvers<typeof there>()
  // The first request is refused, the second brings the list, and later ones wait until the test
  // resolves `answer`.
  const ask = vi
    .fn()
    .mockResolvedValueOnce({ code: 1, data: '请求错误' })
    .mockResolvedValueOnce(there)
    .mockReturnValue(answer.promise)
  const store = ref(1)
  // Outside a component there is no setup to run in, so the scope and the app context are provided
  // by hand.
  const asked = effectScope().run(() =>
    createApp({}).runWithContext(() => useRecord<{ id: number; name: string }[]>(ask, { of: () => store.value })),
  )!
  // The model holds '7' as text and the list has the number 7; the name must be found all the
  // same.
  const { wrapper, open } = form({ stall_id: '7' }, [{ type: 'action', name: 'stall_id', label: '档口', list: asked }])
  await flushPromises()
  expect(wrapper.text()).toContain('加载失败')
  await open('档口')
  expect(wrapper.text()).toContain('凉菜间')
  // The cancel button tells whether the sheet is open. The tap after the failure only loaded the
  // list again.
  const isOpen = () => wrapper.findAll('button').some((button) => button.text() === '取消')
  expect(isOpen()).toBe(false)

  // Another store makes the record ask anew. The tap during that request opens nothing at first,
  // but is remembered until the list arrives.
  store.value = 2
  await flushPromises()
  await open('档口')
  expect(isOpen()).toBe(false)
  answer.resolve(there)
  await flushPromises()
  expect(isOpen()).toBe(true)
})

test('a picture is stored at once; one that fails to upload changes nothing', async () => {
  // The kind of field decides what an upload does: a text is replaced, a list grows by one.
  const { wrapper, formModel } = form({ photo: '', certs: ['/1.jpg'] }, [
    { type: 'picture', name: 'photo' },
    { type: 'picture', name: 'certs' },
  ])
  const choose = (place: number) => {
    const uploader = wrapper.findAllComponents({ name: 'qn-upload-picture' })[place]!
    uploader.vm.$emit('afterRead', { file: { file: new File([], 'a.png'), url: '' }, name: '', index: 0 })
  }
  uploadFile.mockResolvedValueOnce({ code: 1, data: '图片上传失败' }).mockResolvedValue({ code: 0, data: '/2.jpg' })
  choose(0)
  // The message is looked for in the whole body, since it may appear outside the form. Once it is
  // there, the refused upload is over and the model can be checked.
  await expect.poll(() => document.body.textContent).toContain('图片上传失败')
  expect(formModel.photo).toBe('')
  choose(0)
  choose(1)
  await expect.poll(() => formModel).toEqual({ photo: '/2.jpg', certs: ['/1.jpg', '/2.jpg'] })
  wrapper.findComponent({ name: 'qn-upload-picture' }).vm.$emit('delete', { index: 0 })
  expect(formModel.photo).toBe('')
})
