/*
 * Empties the field, types 12 and leaves it: the one change reported is 12, with no 0 for the
 * empty moment.
 */
import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import QnStepProgress from './qn-step-progress.vue'

test('a count that is wiped to type another is not zero meanwhile', async () => {
  const counter = mount(QnStepProgress, { props: { name: '可乐', value: 3 } })
  const field = counter.get('input')
  await field.setValue('')
  await field.setValue('12')
  await field.trigger('blur')
  expect(counter.emitted('change')).toEqual([[{ name: '可乐', value: 12 }]])
})
