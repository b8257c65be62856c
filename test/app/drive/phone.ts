// A phone for the app: it answers the app's plugins the way Capacitor's native side does, and shows web pages in a view
// of its own. The app runs as it does on Android; nothing in it knows of this.
import type { Browser, BrowserContext, Page, Route } from 'playwright-core'

interface Plugins {
  [plugin: string]: Record<string, (options: Record<string, unknown>) => unknown>
}

export interface Question {
  title: string
  message: string
  yes: string
}

export interface Phone {
  app: Page
  /** The page that the view shows. */
  site(): Page
  /** Every dialog that the user saw. */
  questions: Question[]
  /** Everything that the app handed to the phone, except its sealed files. */
  handed: string[]
  /** What the user presses. A test can take its time to answer. */
  user: { answer: (question: Question) => boolean | Promise<boolean> }
  close(): Promise<void>
}

const METHODS = {
  promise: [
    ...['alert', 'confirm', 'prompt', 'getLaunchUrl', 'openWebView', 'close', 'hide', 'show', 'reload', 'setUrl'],
    ...['executeScript', 'postMessage', 'removeListener', 'stat', 'readFile', 'writeFile', 'rename', 'deleteFile'],
    ...['readdir', 'mkdir', 'last', 'state', 'set', 'checkPermissions', 'speak', 'stop', 'chooseFromGallery'],
  ],
  callback: ['addListener'],
}
const PLUGINS = [
  'Dialog',
  'Camera',
  'App',
  'InAppBrowser',
  'Filesystem',
  'ExitReasons',
  'Tor',
  'LocalNotifications',
  'TextToSpeech',
]

/** Runs in the app's page before its first script: the bridge that the phone's shell would put there. */
function installBridge({ names, methods }: { names: string[]; methods: typeof METHODS }) {
  const page = window as unknown as Record<string, unknown> & {
    __native(plugin: string, method: string, options: unknown): Promise<{ error?: string; answer?: unknown }>
  }
  const listeners = new Map<string, (event: unknown) => void>()
  let last = 0
  page.__tell = (id: string, event: unknown) => listeners.get(id)?.(event)
  page.androidBridge = {}
  page.Capacitor = {
    PluginHeaders: names.map((name) => ({
      name,
      methods: [
        ...methods.promise.map((method) => ({ name: method, rtype: 'promise' })),
        ...methods.callback.map((method) => ({ name: method, rtype: 'callback' })),
      ],
    })),
    nativePromise: async (plugin: string, method: string, options: unknown) => {
      const { error, answer } = await page.__native(plugin, method, options ?? {})
      if (error) throw new Error(error)
      return answer
    },
    nativeCallback: async (
      plugin: string,
      _: string,
      options: { eventName: string },
      hear: (event: unknown) => void,
    ) => {
      const id = String(++last)
      listeners.set(id, hear)
      await page.__native(plugin, 'addListener', { ...options, id })
      return id
    },
  }
}

interface PhoneOptions {
  /** The app's page. */
  address: string
  /** Answers the requests of web pages. */
  web: (route: Route) => unknown
  /** Host names that the app takes for its maker's. */
  own?: string[]
  /** A wallet file that is on the phone already. */
  wallet?: string
}

export async function openPhone(browser: Browser, { address, web, own = [], wallet }: PhoneOptions): Promise<Phone> {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
  await context.route('**/hosts.json', async (route) => {
    const hosts = await (await route.fetch()).json()
    await route.fulfill({ json: { ...hosts, own } })
  })
  const app = await context.newPage()
  const questions: Question[] = []
  const handed: string[] = []
  const user: Phone['user'] = { answer: () => false }
  const files = new Map<string, string>(wallet ? [['DATA/vault.json', wallet]] : [])
  const heard: { plugin: string; event: string; id: string }[] = []
  let view: { id: string; context: BrowserContext; page: Page } | null = null
  let views = 0
  /** Windows that the view's pages opened, by their ids. Each covers the page. */
  const popups = new Map<string, Page>()

  /** Events reach the app in the order in which they happen. */
  let telling = Promise.resolve()
  const tell = (event: string, detail: object) => {
    const ids = heard.filter((one) => one.plugin === 'InAppBrowser' && one.event === event).map(({ id }) => id)
    telling = telling
      .then(() =>
        app.evaluate(
          ([to, what]) => {
            const page = window as unknown as { __tell(id: string, event: unknown): void }
            for (const id of to) page.__tell(id, what)
          },
          [ids, detail] as const,
        ),
      )
      .catch(() => {})
  }

  const ask = async ({ title, message, okButtonTitle }: Record<string, unknown>) => {
    const question = { title: String(title), message: String(message), yes: String(okButtonTitle) }
    questions.push(question)
    return { value: await user.answer(question) }
  }

  async function openView({ url, preShowScript, isPresentAfterPageLoad, hiddenPopupWindow }: Record<string, unknown>) {
    if (preShowScript && !isPresentAfterPageLoad)
      throw new Error('preShowScript requires isPresentAfterPageLoad to be true')
    const id = `view-${++views}`
    const shown = await browser.newContext({ viewport: { width: 412, height: 760 } })
    // As in the phone's view, every frame of every page can post, and no message says which one did.
    await shown.exposeBinding('__post', (_, text: string) => {
      // The view replaces the message's id with its own.
      tell('messageFromWebview', { ...JSON.parse(text), id })
    })
    await shown.addInitScript(() => {
      const page = window as unknown as { __post(text: string): void; AndroidInterface: object }
      page.AndroidInterface = { postMessage: (text: string) => page.__post(String(text)) }
    })
    await shown.addInitScript({ content: String(preShowScript) })
    await shown.route('**/*', web)
    const page = await shown.newPage()
    view = { id, context: shown, page }
    shown.on('page', (popup) => {
      const popupId = `view-${++views}`
      popups.set(popupId, popup)
      tell('popupWindowOpened', { id: popupId, parentId: id, visible: !hiddenPopupWindow })
    })
    page.on('framenavigated', (frame) => {
      if (frame === page.mainFrame()) tell('urlChangeEvent', { id, url: frame.url() })
    })
    page.on('load', () => tell('browserPageLoaded', { id }))
    await page.goto(String(url))
    return { id }
  }

  const run = (code: string) =>
    view?.page.evaluate(code).then(
      () => {},
      () => {},
    )

  const missing = (path: unknown) => new Error(`File does not exist: ${path}`)
  const nameOf = ({ path, directory }: Record<string, unknown>) => `${directory}/${path}`
  const plugins: Plugins = {
    Dialog: { confirm: ask, alert: () => ({}), prompt: () => ({ cancelled: true, value: '' }) },
    App: { getLaunchUrl: () => null },
    // The user closes the gallery without choosing anything.
    Camera: { chooseFromGallery: () => ({ results: [] }) },
    ExitReasons: { last: () => ({ known: false }) },
    Tor: { state: () => ({ on: false, status: 'off' }) },
    InAppBrowser: {
      openWebView: openView,
      executeScript: ({ code }) => run(String(code)),
      postMessage: ({ detail }) =>
        run(`dispatchEvent(new CustomEvent('messageFromNative', { detail: ${JSON.stringify(detail)} }))`),
      close: async ({ id }) => {
        const popup = popups.get(String(id))
        if (popup) return popup.close()
        const closed = view
        view = null
        await closed?.context.close()
        if (closed) tell('closeEvent', { id: closed.id, url: '' })
      },
      hide: () => {},
      show: () => {},
      reload: async () => void (await view?.page.reload()),
      setUrl: async ({ url }) => void (await view?.page.goto(String(url))),
    },
    Filesystem: {
      stat: (file) => {
        const text = files.get(nameOf(file))
        if (text === undefined) throw missing(file.path)
        return { size: text.length, type: 'file' }
      },
      readFile: (file) => {
        const data = files.get(nameOf(file))
        if (data === undefined) throw missing(file.path)
        return { data }
      },
      writeFile: (file) => void files.set(nameOf(file), String(file.data)),
      deleteFile: (file) => {
        if (!files.delete(nameOf(file))) throw missing(file.path)
      },
      rename: ({ from, to, directory, toDirectory }) => {
        const text = files.get(`${directory}/${from}`)
        if (text === undefined) throw missing(from)
        files.delete(`${directory}/${from}`)
        files.set(`${toDirectory}/${to}`, text)
      },
      readdir: ({ directory }) => ({
        files: [...files.keys()]
          .filter((name) => name.startsWith(`${directory}/`))
          .map((name) => ({ name: name.slice(`${directory}/`.length), type: 'file' })),
      }),
    },
  }

  await app.exposeFunction('__native', async (plugin: string, method: string, options: Record<string, unknown>) => {
    if (!(plugin === 'Filesystem' && /^vault\b/.test(String(options.path))))
      handed.push(JSON.stringify([plugin, method, options]))
    try {
      if (method === 'addListener') {
        heard.push({ plugin, event: String(options.eventName), id: String(options.id) })
        return {}
      }
      const answer = await plugins[plugin]?.[method]?.(options)
      return { answer: answer ?? null }
    } catch (error) {
      return { error: error instanceof Error ? error.message : String(error) }
    }
  })
  await app.addInitScript(installBridge, { names: PLUGINS, methods: METHODS })
  await app.goto(address)

  return {
    app,
    site: () => {
      if (!view) throw new Error('No page is open.')
      return view.page
    },
    questions,
    handed,
    user,
    close: async () => {
      await view?.context.close()
      await context.close()
    },
  }
}
