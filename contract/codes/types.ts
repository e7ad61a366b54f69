/** Any of the numbers that `const codes = { name: 0 } as const` gives names to. */
export type CodeOf<Codes> = Codes[keyof Codes]

/** What people read for each of them. */
export type Labels<Code extends number> = Readonly<Record<Code, string>>
