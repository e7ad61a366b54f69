import { pinyin } from 'pinyin-pro'

/** What a name can be found by beside its own characters: "宫保鸡丁" by "gongbaojiding" and "gbjd". */
export const searchKeys = (name: string) => ({
  pinyin: pinyin(name, { toneType: 'none', type: 'array', nonZh: 'consecutive' }).join('').toLowerCase(),
  abbr: pinyin(name, { toneType: 'none', pattern: 'first', type: 'array', nonZh: 'consecutive' })
    .join('')
    .toLowerCase(),
})
