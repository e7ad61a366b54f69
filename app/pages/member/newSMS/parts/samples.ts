/** What the pages about messages show: a greeting, and the names that templates are sorted under. */
export const greeting =
  '[江南春]亲爱的会员，感谢您一直以来的支持！生日当天本店商品享6折优惠，到店还可领取生日礼物一份，祝您生日快乐！'
export const sentAt = '2020-01-22 20:30:20'
export const duration = '通话时长：3分21秒'
export const callNote = '[充值活动告知，已扫码充值1000元'

export const categories = ['节日祝福', '温馨提示', '营销活动', '到期提醒']
/** The same where they are edited */
export const editedCategories = ['节日祝福', '温馨提示', '到期提醒', '营销活动']
export const tags = ['生日祝福', '除夕', '劳动节', '国庆节', '元旦', '劳动节', '国庆节', '元旦']
