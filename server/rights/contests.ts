import { desk, everyone, heads, managers, type Area } from './area.ts'

/** Rank boards, duels and dish bonuses. */
export const contests = {
  tiles: {
    人事: [
      ['员工活动', 'employeeActivity/employeeActivity', 'contest', everyone, desk],
      ['活动记录', 'employeeActivity/employeeActivityRecords', 'contest', everyone],
      ['排行榜记录', 'rankActivity/rankRecords', 'contest', managers],
    ],
  },
  samples: {
    人事: [
      ['业绩榜', 'performance/optionView', 'contest'],
      ['推新榜', 'performance/inferView', 'contest'],
      ['毛利率排行榜', 'performance/chefView', 'contest'],
      ['PK活动', 'PkAactivity/pk_activity', 'pk'],
      ['业绩榜卡片', 'performance/option', 'contest'],
      ['推新榜卡片', 'performance/infer', 'contest'],
      ['毛利率卡片', 'performance/chefs', 'contest'],
      ['PK活动（员工）', 'PkAactivity/activityView', 'pk'],
      ['PK榜', 'PkAactivity/pkView', 'pk'],
      ['PK记录', 'PkAactivity/pk_record', 'pk'],
      ['我的PK记录', 'PkAactivity/staff_record', 'pk'],
      ['参加PK', 'PkAactivity/staff_join', 'pk'],
    ],
  },
  operations: [
    ['下架销售活动', 'buttons:sales_off', heads],
    ['全员销售绩效', 'buttons:sales_statistic_global', managers],
    ['我的销售绩效', 'buttons:sales_statistic_my', everyone],
  ],
  calls: {
    'ended boards': ['/pages/rankActivity/rankRecords'],
    'end sales boards': ['buttons:sales_off'],
    'all sales figures': ['buttons:sales_statistic_global'],
  },
} satisfies Area
