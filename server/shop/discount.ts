import { refuse } from './refusal.ts'

/**
 * What is paid of a price, in hundredths of a percent. People say 8.8 折 for 88 %: typed as it is said, it would sell for
 * less than a tenth.
 */
export function checkDiscount(discount: number) {
  if (discount > 100_00) refuse('折扣不能超过100%')
  if (discount && discount < 10_00) refuse('折扣请填百分数，88即8.8折')
}
