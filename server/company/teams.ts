import { Refusal } from '../handlers'
import { newNumber } from '../storedRecords'
import { type World, worldState } from '../world'
import { type Member, staff } from './staff'

interface Team {
  id: number
  name: string
}

/** Manages roles or work groups. Staff members hold the comma-separated names of theirs. */
function teams(field: 'RoleNames' | 'GroupNames', names: string[]) {
  const list = worldState(field, (): Team[] =>
    names.map((name, index) => ({ id: index + 1, name })),
  )
  const namesOf = (member: Member) => member[field]?.split(',') ?? []

  function find(world: World, wanted: Partial<Team>) {
    const team = list(world).find(({ id, name }) => id === wanted.id || name === wanted.name)
    if (!team) throw new Refusal(-1, '记录不存在，可能已被删除')
    return team
  }

  /** Finds a team that may be changed. The highest role may not, as it is recognised by its name. */
  function findOpen(world: World, wanted: Partial<Team>) {
    const team = find(world, wanted)
    if (team.name === SUPER) throw new Refusal(-1, `${SUPER}不能变更`)
    return team
  }

  function checkName(world: World, name: string) {
    if (list(world).some((team) => team.name === name)) throw new Refusal(-1, '名称已存在')
  }

  /** Renames a team in the records of its members, or removes it there if `newName` is absent. */
  function updateMembers(world: World, name: string, newName?: string) {
    for (const member of staff(world)) {
      const now = namesOf(member).flatMap((own) => (own === name ? (newName ?? []) : own))
      member[field] = now.join(',') || null
    }
  }

  return {
    list,
    of: (member: Member, world: World) =>
      list(world).filter(({ name }) => namesOf(member).includes(name)),

    add(world: World, name: string) {
      checkName(world, name)
      list(world).push({ id: newNumber({ world }), name })
    },
    rename(world: World, id: number, name: string) {
      const team = findOpen(world, { id })
      if (team.name === name) return
      checkName(world, name)
      updateMembers(world, team.name, name)
      team.name = name
    },
    remove(world: World, name: string) {
      const team = findOpen(world, { name })
      updateMembers(world, name)
      list(world).splice(list(world).indexOf(team), 1)
    },
    /** Converts comma-separated ids to comma-separated names. Returns null if there are none. */
    names: (world: World, ids: string) =>
      ids
        .split(',')
        .filter(Boolean)
        .map((id) => find(world, { id: Number(id) }).name)
        .join(',') || null,
  }
}

export const SUPER = '超级管理员'

export const roles = teams('RoleNames', [
  SUPER,
  '管理',
  '财务',
  '仓管',
  '采购',
  '生产',
  '销售',
  '内勤',
  '质检',
])

export const groups = teams('GroupNames', [
  '管理层',
  '财务部',
  '仓储组',
  '采购部',
  '烘焙一班',
  '包装班',
  '销售一部',
  '销售二部',
  '信息部',
  '品控部',
  '清河基地二期速冻面点与节令礼盒临时支援加工分拣贴标班组',
])
