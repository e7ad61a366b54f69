import { refuse } from './refusal.ts'

/** What people call something: never empty, and no longer than the places that show it. */
export function nameFrom(typed: string, what: string, most = 20) {
  const name = typed.trim()
  if (!name) refuse(`请输入${what}`)
  if (name.length > most) refuse(`${what}最多${most}个字`)
  return name
}

/** Whether one of these words has in it what somebody searches for. */
export const hasText = (typed: string, ...words: string[]) =>
  words.some((word) => word.toLowerCase().includes(typed.trim().toLowerCase()))

const brief = ({ name }: { name: string }) => (name.length > 20 ? `${name.slice(0, 20)}…` : name)

/** What is in the way, so that whoever reads it finds it: "拍黄瓜、可乐、凉茶等". */
export const firstFew = (held: { name: string }[]) =>
  held.slice(0, 3).map(brief).join('、') + (held.length > 3 ? '等' : '')
