import { everyone, heads, managers, type Area } from './area.ts'

/** Apprentices, and the partner tree with its targets. */
export const mentors = {
  tiles: {
    人事: [
      ['师徒', 'teach/teachIndexManage', 'teacher', managers],
      ['我的师徒', 'teach/teachInfo', 'apprentice', everyone],
      ['合伙人', 'partner/partner', 'partner', everyone],
    ],
  },
  operations: [
    ['安排师徒', 'buttons:/teach/edit', managers],
    ['解除师徒关系', '/manager/mentor/terminate', heads],
  ],
  calls: {
    apprenticeships: ['/pages/teach/teachIndexManage', 'buttons:/teach/edit', '/manager/mentor/terminate'],
    'edit apprenticeships': ['buttons:/teach/edit'],
    'end apprenticeships': ['/manager/mentor/terminate', 'buttons:/teach/edit'],
    partners: ['/pages/partner/partner', 'pages:/pages/bossIndex/bossIndex'],
  },
} satisfies Area
