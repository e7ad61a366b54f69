/*
 * Joins the handlers of the areas into one table typed by Calls.
 */
import type { Calls } from '#contract/index.ts'
import { joinAreas } from '#contract/join-areas.ts'
import type { Handlers } from '../call.ts'
import * as areas from './areas.ts'

export const handlers: Handlers<Calls> = joinAreas(areas)
