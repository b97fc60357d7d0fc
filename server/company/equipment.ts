/*
 * Builds six pieces of equipment and a log of checks for the first four. The log is derived from
 * the equipment list, and both take their times from `checkTime` with the same index, so an item's
 * last check matches its log entry.
 */
import type { CheckEquipmentLog, Equipment } from '../../src/records/equipment'
import { pictureOf } from '../books/pictures'
import { daysAgo } from '../clock'
import { worldState } from '../world'
import { dateText } from './names'
import { factoryOrg } from './organisations'
import { factories } from './places'

type Item = [name: string, type: string, model: string, maintainer: string]

const items: Item[] = [
  ['燃气热风旋转炉', '烘焙设备', 'RX-64', '清河食品机械厂 周师傅'],
  ['全自动杯装灌装封口机', '灌装设备', 'GF-12', ''],
  ['夹层卤煮锅', '熟食设备', 'LZ-500', '东岭厨具维修站 吴师傅'],
  ['谷物多头电子秤', '计量设备', '', ''],
  ['二号原料冷库双级螺杆式并联压缩制冷机组及配套冷却塔循环水泵控制系统', '制冷设备', 'ZL-88', ''],
  ['叉车', '', '', ''],
]

const CHECKED = 4
/**
 * Index 0 was checked 4 days ago and index 3 22 days ago, so the order of the items is also newest
 * first.
 */
const checkTime = (index: number) => daysAgo(4 + 6 * index, '09:40:00')

export const equipments = worldState('equipments', (world) =>
  items.map(([EquipmentName, EquipmentType, EquipmentModel, Maintenancer], index): Equipment => {
    const workshops = factories(world)
    // The remainder spreads the items over the factories in turn. The factory's manager is copied
    // here and later appears as the one who acted in the check.
    const { FactoryID, FactoryName, Manager, ManagerID } = workshops[index % workshops.length]
    return {
      EquipmentID: 801 + index,
      EquipmentName,
      FactoryID,
      FactoryName,
      Manager,
      ManagerID,
      EquipmentType,
      EquipmentModel,
      Manufacturer: '清河食品机械厂',
      Maintenancer,
      Remark: '',
      CreateTime: `${dateText(2023, index)} 08:00:00`,
      CheckTime: index < CHECKED ? checkTime(index) : '',
      StoreID: factoryOrg,
    }
  }),
)

/** Newest first. The second check found a problem. */
export const equipmentChecks = worldState('equipmentChecks', (world) =>
  equipments(world)
    .slice(0, CHECKED)
    .map((item, index): CheckEquipmentLog => {
      // `Maintenancer` is empty for indexes 1 and 3. `||` replaces empty text as well, so those
      // checks still name a checker.
      const { EquipmentID, EquipmentType, EquipmentName, EquipmentModel, Maintenancer } = item
      const isBad = index === 1
      return {
        EquipmentID,
        EquipmentType,
        EquipmentName,
        EquipmentModel,
        Actioner: item.Manager,
        ActionerID: item.ManagerID,
        Checker: Maintenancer || '维修组 赵师傅',
        CheckTime: checkTime(index),
        CheckResult: isBad ? '异常' : '正常',
        DocUrls: isBad ? pictureOf('belt') : '',
        Remark: isBad ? '传送带磨损，已更换并试机' : '',
      }
    }),
)
