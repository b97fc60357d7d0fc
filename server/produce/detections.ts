import type { ProduceDetection } from '../../src/records/produce'
import { type World, worldState } from '../world'

/** The quality reports of batches. */
export const detections = worldState<ProduceDetection[]>('detections', () => [])

/** What the report of a batch says; empty without one. */
export const qualityOf = (world: World, plan: string) =>
  detections(world).find(({ ProducePlanID }) => ProducePlanID === plan)?.FactoryReportResult ?? ''
