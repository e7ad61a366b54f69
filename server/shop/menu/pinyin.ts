import { pinyin } from 'pinyin-pro'

/** What a name can be found by beside its own characters: "宫保鸡丁" by "gongbaojiding" and "gbjd", "绿" by "lv". */
export const searchKeys = (name: string) => ({ pinyin: spell(name), abbr: spell(name, 'first') })

const spell = (name: string, pattern: 'pinyin' | 'first' = 'pinyin') =>
  pinyin(name, { toneType: 'none', type: 'array', nonZh: 'consecutive', v: true, pattern }).join('').toLowerCase()
