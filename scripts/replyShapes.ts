import { fileURLToPath } from 'node:url'
import ts from 'typescript'
import type { Plugin } from 'vite'

/** What a value of a reply holds, and what stands for it where a server says null or leaves it out. */
export interface Shape {
  /** JSON. */
  nothing: string
  /** Of a record: the positions of its fields' shapes. */
  fields?: Record<string, number>
  /** Those that may be left out. */
  optional?: string[]
  /** Of a list or a map: the position of the shape of all that it holds. */
  each?: number
  /** It names somebody or something: where it is a whole reply, null says that there is none. */
  isNamed?: true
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
    return `export const shapes = ${JSON.stringify(shapes)}
export const replies = ${JSON.stringify(replies)}`
  },
})

function readShapes(program: ts.Program): ReplyShapes {
  const checker = program.getTypeChecker()
  const shapes: Shape[] = []
  const positions = new Map<ts.Type | string, number>()

  const consistsOf = (type: ts.Type, flags: ts.TypeFlags) =>
    (type.isUnion() ? type.types : [type]).every((part) => part.flags & flags)
  const isNumber = (type: ts.Type) => consistsOf(type, ts.TypeFlags.NumberLike)
  const isText = (type: ts.Type) => consistsOf(type, ts.TypeFlags.StringLike)
  const isRecord = (type: ts.Type) =>
    consistsOf(type, ts.TypeFlags.Object | ts.TypeFlags.Intersection)
  const fieldsOf = (type: ts.Type) =>
    type.getProperties().map((field) => ({
      name: field.name,
      type: checker.getTypeOfSymbol(field),
      isOptional: !!(field.flags & ts.SymbolFlags.Optional),
    }))
  const requiredOf = (type: ts.Type) => fieldsOf(type).filter(({ isOptional }) => !isOptional)
  const allowsNull = (type: ts.Type) =>
    type.isUnion() && type.types.some(({ flags }) => flags & ts.TypeFlags.Null)

  /** Figures of nothing are 0. What has texts and numbers is somebody or something: it can't be made up. */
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

  /** What only says what stands for nothing is the same wherever it does. */
  function plain(nothing: string): number {
    const known = positions.get(nothing) ?? shapes.push({ nothing }) - 1
    positions.set(nothing, known)
    return known
  }

  /** Undefined for what stays as it comes. */
  function positionOf(declared: ts.Type): number | undefined {
    const known = positions.get(declared)
    if (known !== undefined) return known
    const type = checker.getNonNullableType(declared)
    if (declared.flags & ts.TypeFlags.Unknown) return undefined
    const nothing = JSON.stringify(allowsNull(declared) ? null : blank(type))
    if (!isRecord(type)) return plain(nothing)
    const shape: Shape = { nothing }
    const position = shapes.push(shape) - 1
    // Before its contents: a package may hold packages.
    positions.set(declared, position)
    const held = type.getNumberIndexType() ?? type.getStringIndexType()
    if (held) shape.each = positionOf(held)
    else {
      const fields = fieldsOf(type)
      const optional = fields.filter(({ isOptional }) => isOptional).map(({ name }) => name)
      if (optional.length > 0) shape.optional = optional
      if (requiredOf(type).some((field) => isText(field.type))) shape.isNamed = true
      shape.fields = Object.fromEntries(
        fields.flatMap((field) => {
          const of = positionOf(field.type)
          return of === undefined ? [] : [[field.name, of]]
        }),
      )
    }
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
