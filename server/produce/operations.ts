import type { Handlers } from '../handlers'
import { production } from './feeding'
import { planOutput } from './output'
import { planPicking } from './picking'
import { planLists } from './plans'
import { packingAndQuality } from './quality'

export const produce: Handlers = {
  ...packingAndQuality,
  ...planLists,
  ...planOutput,
  ...planPicking,
  ...production,
}
