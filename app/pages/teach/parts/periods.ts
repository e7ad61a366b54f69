/** What an apprentice's recharges can be asked for, as the server numbers it. */
export const periods = ['累计', '本月', '上月']
