import dayjs from 'dayjs'

/** The days that a log is narrowed down to, in Unix seconds up to `to`: an empty text leaves that end open. */
export const between = (start = '', end = '') => ({
  from: start ? dayjs(start).unix() : 0,
  to: end ? dayjs(end).endOf('day').unix() + 1 : Number.MAX_SAFE_INTEGER,
})
