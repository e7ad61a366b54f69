/*
 * Ties the message records to `manager/sms/index/`, typed by the contract.
 */
import { request } from './post.ts'

export const reqMessageRecords = request('manager/sms/index/')
