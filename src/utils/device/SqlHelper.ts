import { ref } from 'vue'
import { databases, type SqlValue, type Statement } from '@/platform/database'
import { tell, watchUser } from '@/screen'
import { FileLogger, toJson } from './FileLogger'
import { TableTpl } from './taskTables'

class Name {
  constructor(readonly text: string) {}
}

const escaped = (name: string) => name.replace(/"/g, '""')
const quoted = (name: string) => `"${escaped(name)}"`

/** Lets an `sql` statement use a table name that is only known at run time. */
export const table = (name: string) => new Name(name)

/** Builds a statement with bound values: sql`SELECT * FROM ${table(codes)} WHERE Code = ${code}` */
export function sql(texts: TemplateStringsArray, ...parts: (SqlValue | Name)[]): Statement {
  const written = parts.map((part) => (part instanceof Name ? quoted(part.text) : '?'))
  return {
    sql: String.raw({ raw: texts }, ...written),
    values: parts.filter((part): part is SqlValue => !(part instanceof Name)),
  }
}

type RecordOf<Field extends string> = { [Key in Field]?: string | number | null }

/** Values are bound as text, and converted by the type of their column. */
export function insert<Field extends string>(name: string, record: RecordOf<Field>): Statement {
  const fields = Object.keys(record) as Field[]
  return {
    sql: `INSERT INTO ${quoted(name)} (${fields.map(quoted)}) VALUES (${fields.map(() => '?')})`,
    values: fields.map((field) => record[field]?.toString()),
  }
}

/** Updates the stored record that has the same `keys` as the given one. */
export function update<Field extends string>(
  name: string,
  keys: Field[],
  record: RecordOf<Field>,
): Statement {
  const fields = Object.keys(record) as Field[]
  const equal = (field: Field) => `${quoted(field)} = ?`
  return {
    sql: `UPDATE ${quoted(name)} SET ${fields.map(equal)} WHERE ${keys.map(equal).join(' AND ')}`,
    values: [...fields, ...keys].map((field) => record[field]?.toString()),
  }
}

type Template = keyof typeof TableTpl

export const createTable = (template: Template, name: string = template): Statement[] =>
  TableTpl[template]
    .split(';')
    .map((text) => ({ sql: text.replace(/{TableName}/g, () => escaped(name)) }))

/** Like `createTable`, but skips what exists: the app may have ended before it had created everything. */
export const createMissing = (template: Template, name?: string): Statement[] =>
  createTable(template, name).map(({ sql }) => ({
    sql: sql.replace(/^\s*CREATE (TABLE|INDEX) (?!IF )/, 'CREATE $1 IF NOT EXISTS '),
  }))

const log = (...lines: string[]) => FileLogger.tag('【数据库】', lines.join('\r\n'))

/** Databases that are open or being opened, by name. */
const opened = new Map<string, Promise<void>>()

/** What helps if the device's data can't be opened. Empty if it can. */
export const openingAdvice = ref('')

/**
 * Finds the cause in the texts of SQLite, which are the same on all systems, and of the browser's storage. Empty if
 * a statement itself is wrong.
 */
function adviceAfter(error: unknown, isOpen = false) {
  const text = String(error)
  if (/not a database|malformed/.test(text))
    return isOpen
      ? '数据已损坏。能打开的任务请先提交，其余请联系客服，或在“我的”中重置缓存后重新扫描'
      : '数据已损坏，只能在“我的”中重置缓存'
  // People free space by clearing the data of apps.
  if (/disk is full|disk I\/O error|quota/.test(text))
    return '存储空间可能已满，请清理后重试。请勿清除本应用的数据，以免丢失未提交的数码'
  if (!isOpen) return '请关闭其他窗口或重新打开应用'
  return /not open|connection|locked|readonly/i.test(text) ? '请重试，仍然失败时请重新打开应用' : ''
}

let isTelling = false
let hasUserGoneOn = () => true

/** Tells the user why something failed, but only once for each tap. */
async function tellFailure(error: unknown) {
  const title = openingAdvice.value ? '本机数据无法打开' : '本机数据读写失败'
  const message = openingAdvice.value || adviceAfter(error, true)
  if (!message || isTelling || !hasUserGoneOn()) return
  isTelling = true
  // Callers may ask the user how to go on. Show the cause on top of that.
  await new Promise((resolve) => setTimeout(resolve))
  await tell({ title, tone: 'bad', message })
  isTelling = false
  hasUserGoneOn = watchUser()
}

const taskTables = ['InCollectTask', 'OutCollectTask'] as const

const pathOf = (name: string) => `_doc/${name}.db`

async function open(name: string) {
  try {
    const tables = taskTables.flatMap((task) => createTable(task))
    const created = await databases.open(name, tables)
    openingAdvice.value = ''
    if (created) for (const task of taskTables) log(`${pathOf(name)} [${task}]初始化完成`)
  } catch (error) {
    opened.delete(name)
    openingAdvice.value = adviceAfter(error)
    log(`打开异常:${toJson(error)}`)
    throw error
  }
}

function openOnce(name: string) {
  const opening = opened.get(name) ?? open(name)
  opened.set(name, opening)
  return opening
}

/** Queues the work right behind the opening, so that no later call overtakes it. */
async function perform<Result>(
  failure: string,
  statements: Statement[],
  work: (name: string) => Promise<Result>,
) {
  const opening = SqlHelper.OpenDB()
  const working = work(SqlHelper.dbName)
  working.catch(() => {})
  try {
    await opening
    return await working
  } catch (error) {
    log(failure, statements.map(({ sql }) => sql).join(), toJson(error))
    // Its connection may be lost, so the next call opens it again.
    opened.delete(SqlHelper.dbName)
    tellFailure(error)
    throw error
  }
}

/** The database of the signed-in user. Calls run in order, even if they aren't awaited. */
export const SqlHelper = {
  TableTpl,
  dbName: 'qzl',
  get dbPath() {
    return pathOf(SqlHelper.dbName)
  },

  /** Switches to a user's database, and creates it if this device has none yet. */
  Init(name: string) {
    SqlHelper.dbName = name
    SqlHelper.CreateStoreAccountDB(name)
  },

  /** The next call that uses the database reports a failure. */
  CreateStoreAccountDB(name: string) {
    openOnce(name).catch(() => {})
  },

  OpenDB: () => openOnce(SqlHelper.dbName),

  async CloseDB() {
    opened.delete(SqlHelper.dbName)
    try {
      await databases.close(SqlHelper.dbName)
    } catch (error) {
      log(`关闭异常:${toJson(error)}`)
      throw error
    }
  },

  /** Deletes the current database with all its tasks, and switches to `name`. */
  async ReStore(name: string) {
    const { dbName, dbPath } = SqlHelper
    opened.delete(dbName)
    const removing = databases.remove(dbName)
    SqlHelper.Init(name)
    try {
      await removing
      log(`删除成功:${dbPath}`)
    } catch (error) {
      log(`删除异常:${toJson(error)}`)
      throw error
    }
  },

  QuerySql: <Row = Record<string, SqlValue>>(statement: Statement) =>
    perform('查询异常:', [statement], (name) => databases.select<Row>(name, statement)),

  async QuerySqlFirst<Row = Record<string, SqlValue>>(statement: Statement) {
    const [first] = await SqlHelper.QuerySql<Row>(statement)
    return first ?? null
  },

  async QuerySqlScalar<Value extends SqlValue>(statement: Statement) {
    const first = await SqlHelper.QuerySqlFirst<Record<string, Value>>(statement)
    return first && Object.values(first)[0]
  },

  /** Returns the databases on this device in which the query finds a row. Unreadable ones are skipped. */
  async UsersWith(statement: Statement): Promise<string[]> {
    const answers = (await databases.names()).map(async (name) => {
      try {
        await databases.open(name)
        return (await databases.select(name, statement)).length > 0 ? name : []
      } catch {
        return []
      }
    })
    return (await Promise.all(answers)).flat()
  },

  /** Changes another user's database on this device. */
  ExecuteFor: (name: string, statements: Statement[]) =>
    perform('执行异常:', statements, () => databases.run(name, statements)),

  async QueryTableCount(name: string) {
    return (await SqlHelper.QuerySqlScalar<number>(sql`SELECT count(*) FROM ${table(name)}`)) ?? 0
  },

  /** Runs a list of statements in one transaction. */
  async ExecuteSql(statements: Statement | Statement[]) {
    const list = [statements].flat()
    await perform('执行异常:', list, (name) => databases.run(name, list))
    return true
  },

  /**
   * Inserts a record. If its key exists already, returns the row that `known` selects. Most records are new,
   * and take a single call this way.
   */
  StoreNew: <Row>(statements: Statement[], known: Statement) =>
    perform('执行异常:', statements, async (name): Promise<Row | undefined> => {
      try {
        await databases.run(name, statements)
      } catch (error) {
        const [row] = await databases.select<Row>(name, known)
        if (!row) throw error
        return row
      }
    }),

  InsertSingle: <Field extends string>(name: string, record: RecordOf<Field>) =>
    SqlHelper.ExecuteSql(insert(name, record)),

  async InsertBatch<Field extends string>(name: string, records: RecordOf<Field>[]) {
    if (records.length === 0) throw new Error('执行错误：')
    return SqlHelper.ExecuteSql(records.map((record) => insert(name, record)))
  },

  CreateTableByTpl: (template: Template, name: string) =>
    SqlHelper.ExecuteSql(createTable(template, name)),

  DropTable: (name: string) => SqlHelper.ExecuteSql(sql`DROP TABLE ${table(name)}`),
}
