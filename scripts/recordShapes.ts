import { fileURLToPath } from 'node:url'
import ts from 'typescript'
import type { Plugin } from 'vite'

/** What a value exchanged with servers may be, and what replaces it if a server sends null or omits it. */
export interface Shape {
  defaultJson: string
  /** The allowed JSON types, separated by spaces: text, number, boolean, null, list, record. */
  jsonTypes: string
  /** For records, the indices of the fields' shapes. */
  fields?: Record<string, number>
  /** The fields that may be missing. */
  optional?: string[]
  /** For lists and maps, the index of the shape of their values. */
  each?: number
  /** The record identifies somebody or something. As a whole reply, null means that there is none. */
  isNamed?: true
  /** The record is sent back with everything it came with. */
  isWhole?: true
}

export interface RecordShapes {
  /** The first one allows anything. */
  shapes: Shape[]
  /** Indices by the path of the operation. */
  requests: Record<string, number | undefined>
  replies: Record<string, number | undefined>
}

const MODULE = 'virtual:record-shapes'
const records = fileURLToPath(new URL('../src/records/index.ts', import.meta.url))

/** Makes the types of all requests and replies available to the running app. */
export const recordShapes = (): Plugin => ({
  name: 'record-shapes',
  resolveId: (id) => (id === MODULE ? `\0${MODULE}` : undefined),
  load(id) {
    if (id !== `\0${MODULE}`) return
    const program = programOfRecords()
    for (const { fileName, isDeclarationFile } of program.getSourceFiles())
      if (!isDeclarationFile) this.addWatchFile(fileName)
    return Object.entries(readShapes(program))
      .map(([name, value]) => `export const ${name} = ${JSON.stringify(value)}`)
      .join('\n')
  },
})

/** Whether a field is the marker of `Whole`, as named by the compiler. */
const isWholeMark = (name: string) => name.startsWith('__@whole')

const programOfRecords = () =>
  ts.createProgram([records], {
    strict: true,
    types: [],
    lib: ['lib.es2022.d.ts'],
    module: ts.ModuleKind.ESNext,
    moduleResolution: ts.ModuleResolutionKind.Bundler,
  })

export function readShapes(program = programOfRecords()): RecordShapes {
  const checker = program.getTypeChecker()
  const shapes: Shape[] = [{ defaultJson: 'null', jsonTypes: '' }]
  const positions = new Map<ts.Type | string, number>()

  const consistsOf = (type: ts.Type, flags: ts.TypeFlags) =>
    (type.isUnion() ? type.types : [type]).every((part) => part.flags & flags)
  const isNumber = (type: ts.Type) => consistsOf(type, ts.TypeFlags.NumberLike)
  const isText = (type: ts.Type) => consistsOf(type, ts.TypeFlags.StringLike)
  const isRecord = (type: ts.Type) =>
    consistsOf(type, ts.TypeFlags.Object | ts.TypeFlags.Intersection)
  /** Returns the fields of a record. For a union, those of all its records. */
  function fieldsOf(type: ts.Type) {
    const records = type.isUnion() ? type.types : [type]
    const having = new Map<string, ts.Symbol[]>()
    for (const field of records.flatMap((record) => record.getProperties()))
      if (!isWholeMark(field.name))
        having.set(field.name, [...(having.get(field.name) ?? []), field])
    return [...having].map(([name, fields]) => ({
      name,
      type: checker.getTypeOfSymbol(type.getProperty(name) ?? fields[0]),
      isOptional:
        fields.length < records.length ||
        fields.some(({ flags }) => flags & ts.SymbolFlags.Optional),
    }))
  }
  const requiredOf = (type: ts.Type) => fieldsOf(type).filter(({ isOptional }) => !isOptional)
  const allowsNull = (type: ts.Type) =>
    type.isUnion() && type.types.some(({ flags }) => flags & ts.TypeFlags.Null)

  /** Returns what replaces a missing value. Records with texts and numbers can't be made up, so: null. */
  function blank(type: ts.Type): unknown {
    if (allowsNull(type)) return null
    if (isNumber(type)) return 0
    if (consistsOf(type, ts.TypeFlags.StringLike | ts.TypeFlags.NumberLike)) return ''
    if (checker.isArrayType(type)) return []
    if (!isRecord(type)) return null
    const fields = requiredOf(type)
    if (fields.some((field) => isText(field.type)) && fields.some((field) => isNumber(field.type)))
      return null
    const values = fields.map((field) => [field.name, blank(field.type)] as const)
    return values.some(([, value]) => value === null) ? null : Object.fromEntries(values)
  }

  const kinds: [string, (type: ts.Type) => unknown][] = [
    ['null', ({ flags }) => flags & ts.TypeFlags.Null],
    ['text', ({ flags }) => flags & ts.TypeFlags.StringLike],
    ['number', ({ flags }) => flags & ts.TypeFlags.NumberLike],
    ['boolean', ({ flags }) => flags & ts.TypeFlags.BooleanLike],
    ['list', checker.isArrayType],
    ['record', (type) => isRecord(type) && !checker.isArrayType(type)],
  ]
  const heldBy = (type: ts.Type) =>
    kinds
      .filter(([, isKind]) => (type.isUnion() ? type.types : [type]).some(isKind))
      .map(([kind]) => kind)
      .join(' ')

  /** Returns the index of a shape. Identical shapes are stored only once. */
  function plain(shape: Shape): number {
    const key = JSON.stringify(shape)
    const known = positions.get(key) ?? shapes.push(shape) - 1
    positions.set(key, known)
    return known
  }

  function positionOf(declared: ts.Type): number {
    const known = positions.get(declared)
    if (known !== undefined) return known
    const type = checker.getNonNullableType(declared)
    if (declared.flags & ts.TypeFlags.Unknown) return 0
    const shape: Shape = {
      defaultJson: JSON.stringify(allowsNull(declared) ? null : blank(type)),
      jsonTypes: heldBy(declared),
    }
    if (!isRecord(type)) return plain(shape)
    const position = shapes.push(shape) - 1
    // Set this before reading the contents, as a package may contain packages.
    positions.set(declared, position)
    const held = type.getNumberIndexType() ?? type.getStringIndexType()
    if (held) shape.each = positionOf(held)
    else {
      if (type.getProperties().some(({ name }) => isWholeMark(name))) shape.isWhole = true
      const fields = fieldsOf(type)
      const optional = fields.filter(({ isOptional }) => isOptional).map(({ name }) => name)
      if (optional.length > 0) shape.optional = optional
      if (requiredOf(type).some((field) => isText(field.type))) shape.isNamed = true
      shape.fields = Object.fromEntries(fields.map((field) => [field.name, positionOf(field.type)]))
    }
    return position
  }

  const module = checker.getSymbolAtLocation(program.getSourceFile(records) as ts.SourceFile)
  const operations = checker
    .getExportsOfModule(module as ts.Symbol)
    .find(({ name }) => name === 'Operations')
  const declared = fieldsOf(checker.getDeclaredTypeOfSymbol(operations as ts.Symbol))
  const positionsOf = (side: 'request' | 'reply') =>
    Object.fromEntries(
      declared.map(({ name, type }) => [
        name,
        positionOf(checker.getTypeOfSymbol(type.getProperty(side) as ts.Symbol)),
      ]),
    )
  return { shapes, requests: positionsOf('request'), replies: positionsOf('reply') }
}
