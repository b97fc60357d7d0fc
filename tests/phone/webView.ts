export type Platform = 'android' | 'ios'
type Options = Record<string, string>
export type Plugins = Record<string, Record<string, (options: Options) => unknown>>

interface Call {
  callbackId: string
  pluginId: string
  methodName: string
  options: Options
}

type Answer = { data: unknown } | { error: { message: string } }

/** What the app's web view adds to the window. */
export interface WebView {
  Capacitor: { fromNative(answer: object): void; PluginHeaders: object[] }
  /** Answers the plugins that keep their data outside the page. */
  callNative(plugin: string, method: string, options: Options): Promise<Answer>
  /** Only on handhelds: answers those who called `method` to listen, or listen to this event. */
  tellListeners(method: string, data: object): void
  /** Holds a picture in front of the camera that is open. */
  film(picture: string): Promise<void>
}

/** Runs in the page before Capacitor's bridge, which then finds what it finds on a phone. */
export function openWebView(platform: Platform, outside: Record<string, string[]>) {
  const view = window as unknown as WebView
  const webFetch = fetch
  const listening = ['addListener', 'listen', 'watchVolume']
  let listeners: Call[] = []

  function bodyOf(data: unknown, dataType: string) {
    if (dataType !== 'formData') return typeof data === 'string' ? data : JSON.stringify(data)
    const form = new FormData()
    for (const { key, value, type, contentType, fileName } of data as Options[]) {
      const bytes = () => Uint8Array.from(atob(value), (letter) => letter.charCodeAt(0))
      if (type === 'string') form.append(key, value)
      else form.append(key, new File([bytes()], fileName, { type: contentType }))
    }
    return form
  }

  async function request({ url, method, data, dataType, headers }: Options) {
    const sent = new Headers(headers as unknown as HeadersInit)
    // It names the separator of the original form.
    if (dataType === 'formData') sent.delete('Content-Type')
    const response = await webFetch(url, { method, headers: sent, body: bodyOf(data, dataType) })
    const isJson = response.headers.get('Content-Type')?.includes('application/json')
    const text = await response.text()
    return {
      status: response.status,
      headers: Object.fromEntries(response.headers),
      data: isJson && text ? JSON.parse(text) : text,
    }
  }

  const name = (prefixedKey: string) => prefixedKey.replace('capacitor-storage_', '')
  // Values are stored where a browser keeps them, as the journeys look for them there.
  const inside: Plugins = {
    CapacitorHttp: { request },
    Preferences: {
      get: ({ key }) => ({ value: localStorage.getItem(key) }),
      set: ({ key, value }) => localStorage.setItem(key, value),
      remove: ({ key }) => localStorage.removeItem(key),
      keys: () => ({ keys: Object.keys(localStorage).filter((key) => key !== 'AuthToken') }),
    },
    SecureStorage: {
      internalGetItem: ({ prefixedKey }) => ({ data: localStorage.getItem(name(prefixedKey)) }),
      internalSetItem: ({ prefixedKey, data }) => localStorage.setItem(name(prefixedKey), data),
      internalRemoveItem: ({ prefixedKey }) => localStorage.removeItem(name(prefixedKey)) ?? {},
    },
  }

  if (platform === 'android')
    inside.SingleRequests = {
      async post({ url, headers, body }) {
        const response = await webFetch(url, { method: 'POST', headers: headers as never, body })
        const type = response.headers.get('Content-Type')
        return { status: response.status, type, text: await response.text() }
      },
    }

  async function answerTo({ pluginId, methodName, options }: Call): Promise<Answer> {
    const method = inside[pluginId]?.[methodName]
    if (!method) return view.callNative(pluginId, methodName, options)
    try {
      return { data: await method(options) }
    } catch (error) {
      return { error: { message: String(error) } }
    }
  }

  async function receive(call: Call) {
    // On iOS, the console is a plugin that never answers.
    if (call.pluginId === 'Console') return
    const isListener = listening.includes(call.methodName)
    if (isListener) listeners.push(call)
    else if (/^(stop|clearWatch)$/.test(call.methodName))
      listeners = listeners.filter(({ pluginId }) => pluginId !== call.pluginId)
    const answer = await answerTo(call)
    if (!isListener || 'error' in answer)
      view.Capacitor.fromNative({ ...call, ...answer, success: 'data' in answer })
  }

  const tellListeners: WebView['tellListeners'] = (method, data) => {
    for (const call of listeners)
      if ([call.methodName, call.options.eventName].includes(method))
        view.Capacitor.fromNative({ ...call, data, success: true, save: true })
  }

  let scene: CanvasRenderingContext2D
  async function getUserMedia() {
    scene = document.createElement('canvas').getContext('2d') as CanvasRenderingContext2D
    return scene.canvas.captureStream()
  }
  // Empty pages have no camera.
  Object.assign(navigator.mediaDevices ?? {}, { getUserMedia })

  async function film(picture: string) {
    const image = new Image()
    image.src = picture
    await image.decode()
    Object.assign(scene.canvas, { width: image.width, height: image.height })
    scene.drawImage(image, 0, 0)
  }

  const methods = [
    ...Object.entries(inside).map(([name, plugin]) => [name, Object.keys(plugin)] as const),
    ...Object.entries(outside),
  ]
  const PluginHeaders = methods.map(([name, methods]) => ({
    name,
    methods: methods.map((name) => ({
      name,
      rtype: listening.includes(name) ? 'callback' : 'promise',
    })),
  }))
  const bridge = {
    postMessage: (call: string | Call) =>
      receive(typeof call === 'string' ? JSON.parse(call) : structuredClone(call)),
  }
  Object.assign(view, {
    Capacitor: { PluginHeaders },
    film,
    // Below its address, the web view serves the files of the phone.
    WEBVIEW_SERVER_URL: `${location.origin}/phone`,
    ...(platform === 'android'
      ? {
          tellListeners,
          androidBridge: Object.assign(new EventTarget(), bridge),
          CapacitorHttpAndroidInterface: { isEnabled: () => true },
        }
      : {
          webkit: { messageHandlers: { bridge } },
          prompt: (question: string) => String(question.includes('CapacitorHttp')),
        }),
    async fetch(resource: RequestInfo | URL, options?: RequestInit) {
      const address = new URL(resource instanceof Request ? resource.url : resource, location.href)
      const [, file] = address.pathname.split('/_capacitor_file_')
      if (file) {
        const answer = await view.callNative('Filesystem', 'readFile', { path: file })
        if ('error' in answer) return new Response(null, { status: 404 })
        const { data } = answer.data as Options
        return webFetch(`data:application/octet-stream;base64,${data}`)
      }
      // The bridge sends requests that only read through the web view.
      return webFetch(address.searchParams.get('u') ?? resource, options)
    },
  })
}
