import { everyone, managers, type Area } from './area.ts'

/** Points that staff gain and lose. */
export const points = {
  tiles: {
    人事: [['员工积分', 'score/scoreList', 'points', everyone]],
  },
  samples: {
    人事: [
      ['积分', 'score/score', 'points'],
      ['前厅经理评分', 'score/employeeScore', 'points'],
      ['加分', 'score/scoreAdd', 'points'],
    ],
  },
  operations: [['积分管理', 'buttons:/pages/index/scoreList', managers]],
  calls: { 'edit points': ['buttons:/pages/index/scoreList'] },
} satisfies Area
