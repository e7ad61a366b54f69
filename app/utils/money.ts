/** An amount in yuan as a price shows it: 88.50; "-" as long as nobody knows it */
export const yuan = (amount?: number | string) => (amount === undefined ? '-' : Number(amount).toFixed(2))

/** What sums are made of: fractions of a yuan don't add up exactly, whole fen do. Weights count in hundredths too. */
export const toFen = (amount: number) => Math.round(amount * 100)

/** Of amounts in yuan, or of weights */
export const sumOf = (amounts: number[]) => amounts.reduce((sum, amount) => sum + toFen(amount), 0) / 100
