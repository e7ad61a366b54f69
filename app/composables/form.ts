import { reactive, watch, type Reactive } from 'vue'
import type { Changes } from '#contract/schema.ts'
import type { Loading } from './record.ts'

/** What a record may have for a field: nothing, a number for typed text, 1 and 0 for a switch. */
type Filling<Form> = {
  [Name in keyof Form]?:
    | Form[Name]
    | (Form[Name] extends string ? number : Form[Name] extends boolean ? 0 | 1 : never)
    | null
}

/**
 * What a form holds: as it starts, and once the record is there, as that has it:
 * `const form = useForm({ name: '', vip_mode: true }, store)`, with `(store) => ({ … })` where the names differ.
 * Fields keep the type that they start with. A later answer leaves alone what was typed.
 */
export function useForm<Form extends object>(start: Form, from?: Loading<Filling<Form>>): Reactive<Form>
export function useForm<Form extends object, Data>(
  start: Form,
  from: Loading<Data> | undefined,
  read: (data: Data) => Filling<Form>,
): Reactive<Form>
export function useForm(
  start: Record<string, unknown>,
  from?: Loading<object>,
  read: (data: object) => object = (data) => data,
) {
  const form = reactive(start)

  function fill(data: object) {
    const filling = read(data) as Record<string, unknown>
    for (const [name, held] of Object.entries(form)) {
      const value = filling[name] ?? held
      form[name] = typeof held === 'string' ? String(value) : typeof held === 'boolean' ? Boolean(value) : value
    }
  }

  if (from) fillFrom(from, fill)
  return form
}

/** Fills what is typed into when a question is answered first. Later answers to it leave alone what was typed. */
export const fillFrom = <Data>({ data }: Loading<Data>, fill: (data: Data) => void) =>
  watch(data, (now, before) => now && !before && fill(now), { immediate: true })

/**
 * What a form sends, so that nobody undoes what somebody else has changed meanwhile: of a record the fields that differ
 * from when it was filled, each with the value that it had then; of a new one, everything.
 * `const changes = useChanges(() => ({ ...form }), member)` stands below what fills the form, and
 * `reqEditMember({ id, ...changes() })` sends them. Fields that mean something only `together` are sent so.
 */
export function useChanges<Body extends object>(body: () => Body, from?: Loading, together?: Fields<Body>[]) {
  let before: Body | undefined
  if (from) fillFrom(from, () => (before = copyOf(body())))
  return () => changesIn(body(), before, together)
}

type Fields<Body> = (keyof Body & string)[]

/** As it would be sent: later typing leaves it alone. */
export const copyOf = <Body>(body: Body): Body => JSON.parse(JSON.stringify(body))

export function changesIn<Body extends object>(
  body: Body,
  before?: Body,
  together: Fields<Body>[] = [],
): Body | Changes<Body> {
  if (!before) return body
  const isChanged = (name: keyof Body) => JSON.stringify(body[name]) !== JSON.stringify(before[name])
  const each = (Object.keys(body) as Fields<Body>).map((name) => [name])
  const names = [...together, ...each].filter((group) => group.some(isChanged)).flat()
  const pick = (from: Body) => Object.fromEntries(names.map((name) => [name, from[name]])) as Partial<Body>
  return { ...pick(body), was: pick(before) }
}
