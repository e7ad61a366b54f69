/** How a table is drawn: its picture, the word under it, and the colour that both share. */
export interface Look {
  picture: 'waiting' | 'using' | 'loading'
  tone: 'free' | 'dining' | 'seated' | 'clear' | 'booked' | 'late' | 'locked'
  label: string
  /** The label is a button: it clears the table, or closes it again. */
  acts?: boolean
  /** A tap on the label is one on the table. */
  taps?: boolean
  /** After the number of seats */
  unit?: string
  /** It is taken, and stands back behind those that are free. */
  out?: boolean
}
