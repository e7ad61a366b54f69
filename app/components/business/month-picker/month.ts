/** Unix seconds of a moment in this month */
export const thisMonth = () => Math.floor(Date.now() / 1000)
