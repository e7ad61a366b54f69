const digits = [...'一二三四五六七八九']

/** 一 to 二十四: what numbered items begin with. */
export const chineseIndex = ['', '十', '二十']
  .flatMap((tens) => [tens, ...digits.map((digit) => tens + digit)])
  .slice(1, 25)
