import { request } from './post.ts'

export const reqAccessAddress = request('super/access/index/')
