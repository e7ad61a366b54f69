const amounts = ['0-200', '200-500', '500-1000', '1000-2000', '2000-5000', '5000以上']

/** What the pages that pick out members have in common; `orders` are the numbers of orders. */
export const spending = (orders: string[]) => ({
  余额: amounts,
  消费总额: amounts,
  消费笔数: orders,
  平均消费: ['0-200', '200-500', '500-1000', '1000-2000', '2000以上'],
  距最后消费时间: ['7天内', '7-15天', '15-30天', '1-3个月', '3-6个月', '6-12个月', '12个月以上'],
  会员生日: ['7天内', '7-15天', '15-30天'],
  过期时间: ['全部', '近一个月内过期'],
})
export const ranges = ['余额', '消费总额', '消费笔数', '平均消费', '距最后消费时间', '会员生日']
