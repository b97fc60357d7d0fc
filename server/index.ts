import type { IncomingMessage, ServerResponse } from 'node:http'
import { buffer } from 'node:stream/consumers'
import { setTimeout as wait } from 'node:timers/promises'
import type { Connect } from 'vite'
import type { Envelope } from '../src/records'
import { authenticate, signOut } from './administration/account'
import { recordPicture } from './books/pictures'
import { codeDocument } from './codes/documents'
import { company } from './company/organisations'
import { settings } from './company/settings'
import { type CallContext, Refusal } from './handlers'
import { authenticationOperation, terminalOperation } from './operations'
import { certificate } from './purchases/certificates'
import type { Control, ControlReply, Fault } from './testing/control'
import { asVariant, translated } from './testing/variantServers'
import { demoCodesPage } from './web/demoCodes'
import { codePage, productPage } from './web/productPage'
import { latestVersions } from './web/updates'
import { keepFile, storedFile } from './web/uploads'
import { pageHtml } from './web/webPages'
import { logCall, readState, takeFault, worldOf } from './world'

export { scannerScript } from './web/demoCodes'

/** A stand-in for the company's servers, at the address of the app itself. */
export const servers: Connect.NextHandleFunction = (request, response, next) => {
  const context: CallContext = {
    world: worldOf(request.headers.cookie),
    origin: `http://${request.headers.host}`,
  }
  const { pathname, searchParams } = new URL(request.url ?? '/', context.origin)
  const [path] = /\/(api\/\w+\/\w+|(img|file)\/upload)$/i.exec(pathname) ?? []
  const [, shop] = /^\/t\/(\w+)$/.exec(pathname) ?? []
  const product = searchParams.get('p')
  const code = searchParams.get('c')
  const [, page] = /^\/stand-in\/([\w./-]+)$/.exec(pathname) ?? []

  if (request.method === 'POST' && path) answerCall(path, context, request, response).catch(next)
  else if (request.method === 'POST' && page === 'control')
    answerControl(context, request, response).catch(next)
  else if (page === 'geocoder')
    sendJson(response, { result: { formatted_address: company(context.world).StoreAddress } })
  else if (shop && product) sendHtml(response, productPage(context, shop, product))
  else if (shop && code)
    sendHtml(response, codePage(context, shop, code, request.socket.remoteAddress ?? ''))
  else if (page) sendPage(page, context, response, next).catch(next)
  else next()
}

async function answerCall(
  path: string,
  context: CallContext,
  request: IncomingMessage,
  response: ServerResponse,
) {
  const sent = await readBody(request)
  const isForeign = context.world.isVariant && !(sent instanceof FormData)
  const body = isForeign ? translated(sent) : sent
  logCall(context.world, path, body)
  const fault = takeFault(context.world, path)
  if (fault?.delay) await wait(fault.delay)
  const token = String(request.headers['x-token'])
  if (fault?.expire) signOut(context.world, token)
  // Only check requests of the app, as journeys leave out fields when they call the servers directly.
  const isApp = request.headers['x-source'] !== undefined
  const speak = isForeign ? asVariant(operate, isApp ? sent : undefined) : operate
  const work = () => envelope(() => speak(path, body, context, token, fault))
  if (fault?.postpone) context.world.backlog.push(work)
  if (fault?.postpone || fault?.loseRequest) return cutOff(response)
  const reply = work()
  if (fault?.loseReply) cutOff(response)
  else sendJson(response, reply, nullWhereEmpty)
}

/** Replaces empty texts and lists with null, as the company's servers do. */
const nullWhereEmpty = (_: string, value: unknown) =>
  value === '' || (Array.isArray(value) && value.length === 0) ? null : value

/** Restores the upper case of trace codes, as some phones read them in lower case. */
const asPrinted = (_: string, value: unknown) =>
  typeof value === 'string' && /^1*k0\w{8,}$/.test(value) ? value.toUpperCase() : value

async function readBody(request: IncomingMessage): Promise<unknown> {
  const body = await buffer(request)
  const type = request.headers['content-type'] ?? ''
  if (!type.startsWith('multipart/')) return JSON.parse(body.toString() || '{}', asPrinted)
  return new Response(body, { headers: { 'Content-Type': type } }).formData()
}

function operate(path: string, body: unknown, context: CallContext, token: string, fault?: Fault) {
  if (fault?.refuse) throw new Refusal(fault.refuse.code, fault.refuse.text, fault.refuse.data)
  if (body instanceof FormData) return keepFile(body, context)
  const openOperation = authenticationOperation(path)
  if (openOperation) return openOperation(body, context)
  const signed = authenticate(context.world, token)
  const operation = terminalOperation(path)
  if (!operation) throw new Refusal(-1, `演示服务器暂无此接口：${path}`)
  return operation(body, { ...context, ...signed })
}

function envelope(work: () => unknown): Envelope {
  try {
    return { ResCode: 0, ResDesc: '', ResData: work() ?? null }
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    return { ResCode: error.code, ResDesc: error.message, ResData: error.data }
  }
}

function sendJson(
  response: ServerResponse,
  body: unknown,
  replacer?: (key: string, value: unknown) => unknown,
) {
  response.setHeader('Content-Type', 'application/json; charset=utf-8')
  response.end(JSON.stringify(body, replacer))
}

/** Breaks off the reply after its headers. Without any byte, browsers would send the request again. */
function cutOff(response: ServerResponse) {
  response.writeHead(200, { 'Content-Type': 'application/json', 'Content-Length': 1000 })
  response.write('{', () => response.destroy())
}

async function answerControl(
  { world }: CallContext,
  request: IncomingMessage,
  response: ServerResponse,
) {
  const order = (await readBody(request)) as Control
  world.faults.push(...(order.faults ?? []))
  if (order.runPostponed) for (const work of world.backlog.splice(0)) work()
  Object.assign(settings(world), order.settings)
  Object.assign(company(world), order.company)
  Object.assign(latestVersions(world), order.updates)
  const reply: ControlReply = {
    calls: world.calls,
    state: order.state && readState(world, order.state),
  }
  sendJson(response, reply)
}

const sendHtml = (response: ServerResponse, html: string) =>
  void response.setHeader('Content-Type', 'text/html; charset=utf-8').end(html)

async function sendPage(
  name: string,
  context: CallContext,
  response: ServerResponse,
  next: Connect.NextFunction,
) {
  const html = name === 'codes' ? await demoCodesPage(context) : pageHtml(name)
  const file =
    storedFile(context, name) ??
    codeDocument(context, name) ??
    certificate(name) ??
    recordPicture(name)
  if (html) sendHtml(response, html)
  else if (file)
    response.setHeader('Content-Type', file.type).end(Buffer.from(await file.arrayBuffer()))
  else next()
}
