import { type World, worldState } from '../world'
import { company } from './organisations'
import { settings } from './settings'
import { staff } from './staff'

/** A second company, with everything of its own: it is divided into organisations. */
export const group = worldState('group', () => {
  const world: World = { faults: [], calls: [] }
  Object.assign(company(world), { StoreID: 3001, StoreName: '禾溪谷食品集团' })
  Object.assign(settings(world), { EnableStoreOrg: '1', StaffMultilevel: '1' })
  for (const member of staff(world)) {
    if (member.Account === 'demo') member.Account = 'jituan'
    else if (member.Account) member.Account = `jituan-${member.Account}`
  }
  return world
})
