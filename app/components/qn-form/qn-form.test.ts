import { flushPromises, mount } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { expect, test } from 'vitest'
import { reactive } from 'vue'
import type { FormRow } from './form.ts'
import QnForm from './qn-form.vue'

function form(rows: FormRow[], props: object = {}) {
  const formData = reactive(rows)
  const formModel = reactive<Record<string, unknown>>({})
  const wrapper = mount(QnForm, {
    props: { formData, formModel, ...props },
    global: { plugins: [createPinia()], mocks: { CDN_URL: '' } },
  })
  const open = async (label: string) => {
    await wrapper.get(`[aria-label="选择${label}"]`).trigger('click')
    await flushPromises()
  }
  return { wrapper, formData, formModel, open }
}

test('every kind of row writes its value to the model and shows it, and touches no other row', async () => {
  const columns = [1, 2].map((id) => ({ id, title: `选项${id}` }))
  const list = [
    { name: '男', value: 1 },
    { name: '女', value: 0 },
  ]
  const { wrapper, formModel, open } = form([
    { type: 'input', name: 'amount', label: '金额' },
    { type: 'textarea', name: 'remark', label: '备注' },
    { type: 'radio', name: 'kind', range: [{ name: '业绩类', value: 0 }] },
    { type: 'select', name: 'first', label: '甲', columns },
    { type: 'select', name: 'second', label: '乙', columns },
    { type: 'action', name: 'gender', label: '性别', list },
    { type: 'date', name: 'start', label: '开始', value: new Date(2024, 4, 1).getTime() },
    { type: 'date', name: 'end', label: '结束', placeholder: '请选择', value: '2024-05-31' },
    { type: 'date-range', label: '范围', rangeKey: ['from', 'to'] },
  ])
  expect(wrapper.text()).toContain('2024-05')

  await wrapper.get('input').setValue('12.5')
  await wrapper.get('textarea').setValue('少辣')
  await wrapper.get('textarea').setValue('')
  await wrapper.get('[role=radio]').trigger('click')
  await open('乙')
  await wrapper.findAll('[role=option]')[1]!.trigger('click')
  await open('性别')
  await wrapper.findAll('.van-action-sheet__item')[1]!.trigger('click')
  await open('结束')
  await wrapper.get('.van-picker__confirm').trigger('click')
  wrapper.getComponent({ name: 'van-calendar' }).vm.$emit('confirm', [new Date(2024, 1, 28), new Date(2024, 2, 1)])
  await flushPromises()

  expect(formModel).toEqual({
    amount: '12.5',
    remark: '',
    kind: 0,
    second: 2,
    gender: 0,
    end: '2024-05-31',
    from: '2024-02-28',
    to: '2024-03-01',
  })
  for (const shown of ['选项2', '女', '2024-05-31', '2024-02-28~2024-03-01']) expect(wrapper.text()).toContain(shown)
})

test('hidden rows and unknown kinds take no room, and follow their description', async () => {
  const { wrapper, formData } = form([
    { type: 'input', label: '业绩金额' },
    { type: 'other' as never, label: '其他' },
    { type: 'method', label: '菜品清单', placeholder: '请选择', hide: true },
  ])
  expect(wrapper.findAll('label').map((label) => label.text())).toEqual(['业绩金额'])
  Object.assign(formData[2]!, { hide: false, value: '已选择2道菜' })
  await flushPromises()
  expect(wrapper.text()).toContain('已选择2道菜')
})
