import { fileURLToPath } from 'node:url'
import ts from 'typescript'
import type { Plugin } from 'vite'

/** What a value of a reply holds, and what stands for it where a server says null. */
export interface Shape {
  /** JSON; absent where null stays. */
  nothing?: string
  /** Of a record: the positions of its fields' shapes. */
  fields?: Record<string, number | undefined>
  /** Of a list or a map: the position of the shape of all that it holds. */
  each?: number
}

export interface ReplyShapes {
  shapes: Shape[]
  /** Positions by the path of the operation. */
  replies: Record<string, number | undefined>
}

const MODULE = 'virtual:reply-shapes'
const records = fileURLToPath(new URL('../src/records/index.ts', import.meta.url))

/** Lets the running app know what the types of the records say of each reply. */
export const replyShapes = (): Plugin => ({
  name: 'reply-shapes',
  resolveId: (id) => (id === MODULE ? `\0${MODULE}` : undefined),
  load(id) {
    if (id !== `\0${MODULE}`) return
    const program = ts.createProgram([records], {
      strict: true,
      types: [],
      lib: ['lib.es2022.d.ts'],
      module: ts.ModuleKind.ESNext,
      moduleResolution: ts.ModuleResolutionKind.Bundler,
    })
    for (const { fileName, isDeclarationFile } of program.getSourceFiles())
      if (!isDeclarationFile) this.addWatchFile(fileName)
    const { shapes, replies } = readShapes(program)
    return `export default ${JSON.stringify(shapes)}
export const replies = ${JSON.stringify(replies)}`
  },
})

function readShapes(program: ts.Program): ReplyShapes {
  const checker = program.getTypeChecker()
  const zero = 0
  const shapes: Shape[] = [{ nothing: '0' }]
  const positions = new Map<ts.Type, number>()
  const text = checker.getStringType()

  const consistsOf = (type: ts.Type, flags: ts.TypeFlags) =>
    (type.isUnion() ? type.types : [type]).every((part) => part.flags & flags)
  const isNumber = (type: ts.Type) => consistsOf(type, ts.TypeFlags.NumberLike)
  const isText = (type: ts.Type) => consistsOf(type, ts.TypeFlags.StringLike)
  const isRecord = (type: ts.Type) => consistsOf(type, ts.TypeFlags.Object)
  const fieldsOf = (type: ts.Type) =>
    type.getProperties().map((field) => ({
      name: field.name,
      type: checker.getTypeOfSymbol(field),
      isOptional: !!(field.flags & ts.SymbolFlags.Optional),
    }))

  /** Figures of nothing are 0. A record with texts is somebody or something: it can't be made up. */
  function blank(type: ts.Type): unknown {
    if (isText(type)) return ''
    if (checker.isArrayType(type)) return []
    if (!isRecord(type)) return undefined
    const record: Record<string, unknown> = {}
    for (const field of fieldsOf(type).filter(({ isOptional }) => !isOptional)) {
      const value = isNumber(field.type) ? 0 : blank(field.type)
      if (value === undefined || value === '') return undefined
      record[field.name] = value
    }
    return record
  }

  /** Undefined for what stays as it comes, such as numbers. */
  function positionOf(declared: ts.Type): number | undefined {
    if (positions.has(declared)) return positions.get(declared)
    const isNullable =
      declared.isUnion() && declared.types.some(({ flags }) => flags & ts.TypeFlags.Null)
    const type = checker.getNonNullableType(declared)
    if (isText(type) && declared !== text) return isNullable ? undefined : positionOf(text)
    if (declared.flags & ts.TypeFlags.Unknown || !(isText(type) || isRecord(type))) return undefined
    const shape: Shape = {}
    const position = shapes.push(shape) - 1
    // Before its contents: a package may hold packages.
    positions.set(declared, position)
    if (!isNullable) shape.nothing = JSON.stringify(blank(type))
    if (isText(type)) return position
    const held = type.getNumberIndexType() ?? type.getStringIndexType()
    if (held) shape.each = positionOf(held)
    else
      shape.fields = Object.fromEntries(
        fieldsOf(type).map((field) => [
          field.name,
          shape.nothing && isNumber(field.type) ? zero : positionOf(field.type),
        ]),
      )
    return position
  }

  const module = checker.getSymbolAtLocation(program.getSourceFile(records) as ts.SourceFile)
  const operations = checker
    .getExportsOfModule(module as ts.Symbol)
    .find(({ name }) => name === 'Operations')
  const replies = fieldsOf(checker.getDeclaredTypeOfSymbol(operations as ts.Symbol)).map(
    ({ name, type }) => [
      name,
      positionOf(checker.getTypeOfSymbol(type.getProperty('reply') as ts.Symbol)),
    ],
  )
  return { shapes, replies: Object.fromEntries(replies) }
}
