import { request } from './post.ts'

export const reqUserListEmployee = request('account/index/')
