export interface Option {
  id: number | string
  title: string
  /** Initials and full spelling: a keyword finds these too. */
  short?: string
  pinyin?: string
}

export const matches = ({ title, short = '', pinyin = '' }: Option, keyword: string) =>
  [title, short, pinyin].some((text) => text.toLowerCase().includes(keyword.trim().toLowerCase()))
