import { request } from './post.ts'

export const reqMySalary = request('my/salary/')
