/** Members as screens without records of their own show them: a name, and a number that stays private. */
const names = ['陈静', '刘洋', '张丽华', '吴建国', '周婷', '郑浩然', '徐慧', '胡明', '林小雨', '邓芳']
export const guest = (index = 0) => names[index % names.length]!
export const phone = (index = 0) => `138****${5621 + (index % names.length) * 137}`

/** Where people work and as what, under their names */
export const frontHall = '湖滨店 前厅主管'
export const kitchen = '湖滨店 厨师长'
