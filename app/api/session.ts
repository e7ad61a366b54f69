/*
 * Callers for signing in and out, the user and updates. Without a session secret they go out with
 * an empty Authorization header.
 */
import { request } from './post.ts'

export const reqLogin = request('login/login/')
export const reqEnter = request('login/enter/')
export const reqLogout = request('login/logout/')
export const reqGetUser = request('user/getuser/')
export const reqChangePassword = request('user/password/')
export const systemUpdateCheck = request('login/update/')
