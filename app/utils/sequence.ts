/** A place in a list of so many: 1 of 5 is "01", 3 of 120 is "003". */
export const seqFormatter = (number: number, total: number) =>
  String(number).padStart(Math.max(2, String(total).length), '0')
