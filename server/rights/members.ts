/*
 * Lists what the owner can grant around members and which entries open each call. `index.ts` makes
 * offers of the tiles and samples and puts `/pages/` before their routes, while the paths under
 * `calls` are written in full, so a changed route has to change in both. Some of those paths
 * belong to tiles that `payments.ts` and `marketing.ts` bring.
 */
import { desk, hallHeads, till, type Area } from './area.ts'

/**
 * Two rights share this list: `member balances` takes it as it is, `member files` adds the
 * grouping page. Somebody with the grouping page alone therefore opens files but no balances, and
 * a path added here widens both.
 */
const files = ['/pages/member/memberList/memberList', '/pages/indexTop/indexTop', '/pages/member/memberRecharge/index']

/** Members, their file, and messages to them. */
export const members = {
  tiles: {
    营销: [
      ['会员', 'member/memberList/memberList', 'member', ['服务员', ...till], desk],
      ['短信记录', 'message/message', 'sms', hallHeads],
      ['会员分组', 'data/vip_grouping', 'member', hallHeads],
    ],
  },
  samples: {
    营销: [
      ['短信模版', 'member/newSMS/MoreTemplates', 'sms'],
      ['会员统计', 'data/members', 'member'],
      ['会员筛选', 'member/memberList/menberSearch', 'member'],
      ['会员类别', 'member/memberList/membercategoryEdit', 'category'],
      ['会员类别编辑', 'member/memberList/categoryEditAndAdd', 'category'],
      ['会员分红', 'member/abonus/index', 'dividend'],
      ['会员积分', 'member/integral/index', 'points'],
      ['累计消费', 'member/consumption/index', 'turnover'],
      ['推荐的人', 'member/recommend/recommend', 'recommend'],
      ['新建短信模版', 'member/newSMS/index', 'sms'],
      ['编辑短信模版', 'member/newSMS/templateSms', 'sms'],
      ['模版类别', 'member/newSMS/category', 'category'],
      ['发送短信', 'member/newSMS/sendSms', 'sms'],
      ['会员短信', 'member/newSMS/SMSLogs', 'sms'],
      ['致电记录', 'member/newSMS/callRecord', 'sms'],
      ['沟通记录', 'member/newSMS/communicationRecords', 'sms'],
    ],
  },
  calls: {
    members: ['/pages/member/memberList/memberList'],
    'list members': [
      '/pages/member/memberList/memberList',
      '/pages/data/vip_grouping',
      '/pages/schedule/coupon/member',
    ],
    'group members': ['/pages/member/memberList/memberList', '/pages/data/vip_grouping'],
    'edit groups': ['/pages/data/vip_grouping'],
    'sent messages': ['/pages/message/message'],
    'find members': ['/pages/member/memberList/memberList', '/pages/indexTop/indexTop'],
    'member files': [...files, '/pages/data/vip_grouping'],
    /** What they have and spend */
    'member balances': files,
  },
} satisfies Area
