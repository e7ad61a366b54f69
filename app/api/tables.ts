/*
 * Callers for the table map, opening and closing tables, and appointments.
 */
import { request } from './post.ts'

export const reqAreaListEmployee = request('area/index/')
export const reqTableList = request('table/')
/**
 * Same path as `reqTableList`, hence the same types and one shared place among the unanswered
 * calls.
 */
export const reqTableReservation = request('table/')
export const reqOpenTable = request('table/open/')
export const reqOpenBookedTable = request('table/start/')
export const reqChangeTable = request('table/change/')
export const reqClearTable = request('table/clear/')
/**
 * Without a closing slash, unlike its neighbours: the contract is looked up by this exact text.
 */
export const reqCloseTable = request('table/close')
export const reqUnlockTable = request('table/unlock/')
export const reqFrontDinnerIndex = request('front/dinner/index/')
export const reqAppointmentScattered = request('appointment/scattered/')
export const reqAppointmentEpulary = request('appointment/epulary/')
