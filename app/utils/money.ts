/** An amount in yuan as a price shows it: 88.50 */
export const yuan = (amount: number | string) => Number(amount).toFixed(2)
