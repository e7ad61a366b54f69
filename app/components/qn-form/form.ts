import type { FieldType } from 'vant'
import type { Account } from '#contract/staff.ts'
import type { SelectedDish } from '../business/dish-picker/selection.ts'
import type { FontSize } from '../qn-label/label.ts'
import type { Choices, Held } from './choices.ts'

/** What is typed goes into a box of its own kind. */
export const boxes: Partial<Record<string, FieldType>> = {
  input: 'text',
  phone: 'tel',
  password: 'password',
  count: 'digit',
  amount: 'number',
}

const others = [
  ...['textarea', 'switch', 'radio', 'checkbox', 'action', 'select', 'select-filter', 'select-async'],
  ...['time', 'date', 'date-range', 'picture', 'employee', 'dish', 'method', 'slot'],
]
export const isKnown = ({ type }: Row) => type! in boxes || others.includes(type!)

/** What every row can say of itself. */
interface Looks {
  label?: string
  /** Draws the star; checking is up to the caller. */
  required?: boolean
  /** rpx */
  labelWidth?: number | string
  labelSize?: FontSize
  /** rpx */
  itemHeight?: number | string
  hide?: boolean
  placeholder?: string
  /** Says under the field how it is meant */
  hint?: string
  /** Only shows what the model holds. */
  readonly?: boolean
}

/** The fields of a model that take what a row writes. */
type Taking<Model, Written> = {
  [Name in keyof Model]-?: Written extends Model[Name] ? Name : never
}[keyof Model] &
  string

/** A day goes to a text as "yyyy-mm-dd", to a number as Unix seconds. */
type Day<Model> = Taking<Model, string> | Taking<Model, number>

/**
 * While there is nothing to choose: what the row says, and the page to which a tap leads. Without one
 * it tells once more.
 */
interface Without {
  text: string
  page?: string
}

/** Rows that choose among values which their own field takes. */
type ChoiceRow<Model> = {
  [Name in keyof Model & string]-?: { name: Name } & (
    | { type: 'radio'; range: Choices<Model[Name]> }
    | { type: 'action'; list: Choices<Model[Name]>; without?: Without }
    | { type: 'select' | 'select-filter' | 'select-async'; columns: Choices<Model[Name]> }
    | (Model[Name] extends readonly (infer One)[] ? { type: 'checkbox'; range: Choices<One> } : never)
  )
}[keyof Model & string]

/** One row of a form over `Model`: what it asks for. What the user enters goes to the field called `name`. */
export type FormRow<Model extends object> = Looks &
  (
    | {
        /** `count` takes whole numbers, `amount` up to two decimals. All write what was typed, as text. */
        type: 'input' | 'phone' | 'password' | 'count' | 'amount'
        name: Taking<Model, string>
        /** After the box, for example "元" */
        suffix?: string
        maxLength?: number
        showLength?: boolean
      }
    | {
        type: 'textarea'
        name: Taking<Model, string>
        maxLength?: number
        showLength?: boolean
        /** px */
        textareaHeight?: number
      }
    | { type: 'switch'; name: Taking<Model, boolean> }
    | ChoiceRow<Model>
    | { type: 'time'; /** Takes "hh:mm" */ name: Taking<Model, string> }
    | {
        type: 'date'
        name: Day<Model>
        /** Shown until a day is chosen; milliseconds show their month */
        value?: string | number
        /** Where the search for a first day begins, if not today */
        from?: string
        /** The last day to choose from */
        until?: string
      }
    | {
        type: 'date-range'
        /** The fields of the first and the last day */
        rangeKey?: [start: Day<Model>, end: Day<Model>]
        /** Between the two; "~" without it */
        intervals?: string
        startTime?: string | number
        endTime?: string | number
      }
    | {
        /** Uploads at once. A text takes the address of one picture, a list those of several. */
        type: 'picture'
        name: Taking<Model, string> | Taking<Model, string[]>
        maxCount?: number
        crop?: boolean
        /** What the picture is for, as the server wants to know it */
        mode?: string
        /** px */
        width?: number
      }
    | {
        /** One person, or several where the field is a list */
        type: 'employee'
        name: Taking<Model, Account> | Taking<Model, Account[]>
        /** Offers only managers, and not the user: for what needs approval */
        approvers?: boolean
        maxSize?: number
      }
    | {
        /** One dish, or several where the field is a list */
        type: 'dish'
        name: Taking<Model, SelectedDish> | Taking<Model, SelectedDish[]>
        /** Each dish once */
        withoutCount?: boolean
        /** Finished goods too */
        selectAll?: boolean
        /** The number of one that isn't offered */
        except?: number
      }
    | {
        /** The caller gives the text and does what a tap asks for; without `callback` the row only tells. */
        type: 'method'
        value?: string | number
        callback?: () => void
      }
    | { /** The slot called `name` draws the control. */ type: 'slot'; name: string }
  )

type KeysOf<Union> = Union extends unknown ? keyof Union : never
type At<Union, Key> = Union extends unknown ? (Key extends keyof Union ? Union[Key] : never) : never

/** Any row, as the form itself reads it. */
export type Row = { [Key in KeysOf<FormRow<Record<string, Held>>>]?: At<FormRow<Record<string, Held>>, Key> }
