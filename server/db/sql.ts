type Value = string | number | bigint | null | Uint8Array

/** A piece of SQL with what it binds. Only `sql.part` makes one: nothing that comes from outside is taken for it. */
class Part {
  readonly texts: readonly string[]
  readonly values: readonly Value[]
  constructor(texts: readonly string[], values: readonly Value[]) {
    this.texts = texts
    this.values = values
  }
}
export type { Part }

/**
 * SQL as tagged templates: what stands in `${}` is always bound, never pasted in.
 * The caller names the row's type, since only the query knows it.
 * A bound number is a real one: `${5} / 2` is 2.5, while `5 / 2` is 2.
 */
export interface Sql {
  all<Row>(query: TemplateStringsArray, ...values: (Value | Part)[]): Row[]
  get<Row>(query: TemplateStringsArray, ...values: (Value | Part)[]): Row | undefined
  run(query: TemplateStringsArray, ...values: (Value | Part)[]): { changes: number; lastInsertRowid: number }
  /** What several queries say alike, such as which rows a list and its total are about: `` where ${wanted} ``. */
  part(text: TemplateStringsArray, ...values: (Value | Part)[]): Part
}

type Ask = (texts: readonly string[], ...values: Value[]) => unknown

/** Lets the queries of a database be put together from parts. */
export function withParts(queries: Record<'all' | 'get' | 'run', Ask>) {
  const asking =
    (way: keyof typeof queries) =>
    (texts: readonly string[], ...given: (Value | Part)[]) => {
      const { texts: whole, values } = given.some(isPart) ? join(texts, given) : { texts, values: given as Value[] }
      return queries[way](whole, ...values)
    }
  return {
    all: asking('all'),
    get: asking('get'),
    run: asking('run'),
    part: (texts: readonly string[], ...given: (Value | Part)[]) => join(texts, given),
  } as unknown as Sql
}

const isPart = (value: unknown) => value instanceof Part

/** The text of a part becomes text of the query, and what it binds is bound there. */
function join(texts: readonly string[], given: readonly (Value | Part)[]) {
  const all = [texts[0]!]
  const values: Value[] = []
  for (const [place, value] of given.entries()) {
    const part = value instanceof Part ? value : new Part(['', ''], [value])
    const [first, ...others] = part.texts
    all.push(all.pop()! + first!, ...others)
    all.push(all.pop()! + texts[place + 1]!)
    values.push(...part.values)
  }
  return new Part(all, values)
}
