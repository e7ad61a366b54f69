import type { Calls } from '#contract/index.ts'
import { together } from '#contract/together.ts'
import type { Handlers } from '../call.ts'
import * as areas from './areas.ts'

export const handlers: Handlers<Calls> = together(areas)
