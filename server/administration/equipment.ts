import { now } from '../clock'
import { equipmentChecks, equipments } from '../company/equipment'
import { pipelines } from '../company/places'
import type { Handlers } from '../handlers'
import { page } from '../paging'
import { newNumber, ownOrganisation, recordHandlers } from '../storedRecords'

const item = recordHandlers(equipments, 'EquipmentID', {
  EquipmentID: newNumber,
  StoreID: ownOrganisation,
  CreateTime: now,
  CheckTime: () => '',
})

export const equipment: Handlers = {
  '/api/Store/QueryEquipments': (query, { world }) =>
    page(item.list(world), query, ['EquipmentName', 'FactoryName', 'EquipmentType']),
  '/api/store/CreateEquipment': item.create,
  '/api/store/ModifyEquipment': item.modify,
  '/api/Store/DelEquipment': item.remove,
  '/api/Ledger/QueryCheckEquipmentLogs': (query, { world }) => {
    const { EquipmentID, EquipmentType } = query
    const isLine = (type?: string) => type === '生产线'
    const found = equipmentChecks(world).filter(
      (check) =>
        !EquipmentID ||
        (String(check.EquipmentID) === String(EquipmentID) &&
          isLine(check.EquipmentType) === isLine(EquipmentType)),
    )
    return page(found, query, ['EquipmentName', 'Checker', 'Actioner', 'CheckResult'], 'CheckTime')
  },
  '/api/Ledger/CreateCheckEquipmentLog': (check, { world }) => {
    equipmentChecks(world).unshift(check)
    const checked =
      check.EquipmentType === '生产线'
        ? pipelines(world).find(({ PipelineID }) => PipelineID === check.EquipmentID)
        : equipments(world).find(({ EquipmentID }) => EquipmentID === check.EquipmentID)
    if (checked) checked.CheckTime = check.CheckTime
  },
}
