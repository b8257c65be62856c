// A phone with WebKit, the engine of Safari, driven through its own WebDriver: playwright-core knows only a build of its own.
import { type SpawnOptions, spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { createServer } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import { onTestFailed, onTestFinished } from 'vitest'

export interface WebKit {
  open(address: string): Promise<void>
  /** Presses a button or a box by its name, once it stands still and nothing covers it. */
  press(name: string): Promise<void>
  type(field: string, text: string): Promise<void>
  /** The text of what a selector finds, once there is some. */
  read(selector: string): Promise<string>
  /** How many tabs and windows are open. */
  tabs(): Promise<number>
}

/** From Debian's packages webkit2gtk-driver and xvfb. The setting WEBKIT=no leaves it alone. */
export const hasWebKit =
  process.env.WEBKIT !== 'no' && spawnSync('sh', ['-c', 'command -v WebKitWebDriver && command -v Xvfb']).status === 0

const LOOK_MS = 50

/** It closes with the test. */
export async function openWebKit(): Promise<WebKit> {
  const start = (program: string, args: string[], how: SpawnOptions) => {
    const started = spawn(program, args, how)
    onTestFinished(() => void started.kill())
    return started
  }
  const screen = start('Xvfb', ['-displayfd', '3', '-screen', '0', '800x1000x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  })
  const [display] = await once(screen.stdio[3] as NodeJS.ReadableStream, 'data')
  const port = await freePort()
  const env = { ...process.env, DISPLAY: `:${String(display).trim()}` }
  start('WebKitWebDriver', [`--port=${port}`], { env, stdio: 'ignore' })
  const driver = `http://127.0.0.1:${port}`
  while (!(await fetch(`${driver}/status`).catch(() => null))) await sleep(LOOK_MS)
  const { sessionId } = await ask<{ sessionId: string }>('POST', `${driver}/session`, { capabilities: {} })
  const session = `${driver}/session/${sessionId}`
  await ask('POST', `${session}/window/rect`, { width: 412, height: 915 })
  return drive(session)
}

function drive(session: string): WebKit {
  const run = <Answer>(code: (...args: never[]) => void, ...args: unknown[]) =>
    ask<Answer>('POST', `${session}/execute/async`, { script: `(${code}).apply(null, arguments)`, args })
  let wanted = ''
  onTestFailed(() => console.log(`WebKit was last asked for "${wanted}".`))
  /** The page changes under the hand: whatever was not there yet, or has just gone, is looked for again. */
  const use = async (name: string, how: 'click' | 'value', what: object) => {
    wanted = name
    for (;;) {
      const control = await run<Record<string, string> | null>(findControl, name)
      const [id] = Object.values(control ?? {})
      if (id && (await ask('POST', `${session}/element/${id}/${how}`, what).then(isDone, isMissed))) return
      await sleep(LOOK_MS)
    }
  }
  /** What moves at the last moment lets the press fall beside it. */
  const press = async (name: string) => {
    do await use(name, 'click', {})
    while (!(await run<boolean>(wasPressed)))
  }
  return {
    open: (url) => ask('POST', `${session}/url`, { url }),
    press,
    type: (field, text) => use(field, 'value', { text }),
    async read(selector) {
      wanted = selector
      for (;;) {
        const text = await run<string | null>(readText, selector)
        if (text) return text
        await sleep(LOOK_MS)
      }
    },
    tabs: async () => (await ask<string[]>('GET', `${session}/window/handles`)).length,
  }
}

const isDone = () => true
function isMissed(error: Error): false {
  if (!/stale element|not interactable|click intercepted/.test(error.message)) throw error
  return false
}

async function ask<Answer>(method: string, url: string, body?: object): Promise<Answer> {
  const answer = await fetch(url, { method, ...(body && { body: JSON.stringify(body) }) })
  const { value } = await answer.json()
  if (!answer.ok) throw new Error(`WebKit: ${value.error}. ${value.message}`)
  return value
}

async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as { port: number }
  await new Promise((closed) => server.close(closed))
  return port
}

// These run in the page.

function findControl(name: string, done: (found: Element | null) => void) {
  const nameOf = (one: HTMLInputElement) => one.ariaLabel ?? one.labels?.[0]?.textContent ?? one.textContent
  const isInFront = (one: Element) => {
    one.scrollIntoView({ block: 'nearest' })
    const { x, y, width, height } = one.getBoundingClientRect()
    const top = document.elementFromPoint(x + width / 2, y + height / 2)
    return top !== null && (one.contains(top) || top.contains(one))
  }
  const found = [...document.querySelectorAll<HTMLInputElement>(':is(button, input, textarea):enabled, summary')]
    .filter((one) => nameOf(one).trim() === name)
    .find(isInFront)
  if (!found) return done(null)
  const place = () => JSON.stringify(found.getBoundingClientRect())
  const before = place()
  document.body.dataset.pressed = ''
  const hear = () => {
    document.body.dataset.pressed = 'yes'
  }
  found.addEventListener('click', hear, { once: true, capture: true })
  requestAnimationFrame(() => requestAnimationFrame(() => done(place() === before ? found : null)))
}

const wasPressed = (done: (was: boolean) => void): void => done(document.body.dataset.pressed === 'yes')

function readText(selector: string, done: (text: string | null) => void): void {
  done(document.querySelector<HTMLElement>(selector)?.textContent ?? null)
}
