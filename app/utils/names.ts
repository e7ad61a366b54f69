/** "厨师_孙磊": whoever has no position yet is called by their name alone. */
export const joinNames = (...names: (string | null | undefined)[]) => names.filter(Boolean).join('_')
