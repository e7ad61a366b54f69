/** What worked, and what else is so: half a sentence each, and only where there is one. */
export const sentence = (...parts: string[]) => parts.filter(Boolean).join('，')

/** How a record was saved: `saved(station, '仍有底薪')`. */
export const saved = ({ id }: { id?: number | null }, more = '') => sentence(id ? '修改成功' : '添加成功', more)
