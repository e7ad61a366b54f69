import { desk, heads, managers, owner, type Area } from './area.ts'

/** Staff files, positions, and what each position may do. */
export const people = {
  tiles: {
    人事: [
      ['员工列表', 'warehouse/warehouseList/warehouseList', 'employee', managers, desk],
      ['常用应用', 'permission/permission', 'rights', heads, desk],
    ],
  },
  operations: [
    ['编辑员工岗位', 'buttons:/edituser', heads],
    ['删除员工账号', 'buttons:/adduser', owner],
  ],
  calls: {
    permissions: ['/pages/permission/permission'],
    'staff files': ['/pages/warehouse/warehouseList/warehouseList'],
    'edit staff': ['buttons:/edituser'],
    'delete staff': ['buttons:/adduser'],
  },
} satisfies Area
