// Drives the installed Firefox by WebDriver BiDi, which it speaks itself: playwright-core can only drive its own build.
import { once } from 'node:events'
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { onTestFinished } from 'vitest'
import { WebSocket } from 'ws'
import { type Engine, findProgram, openScreen, SCREEN, start } from './engine.ts'

/**
 * Runs a Firefox with a throwaway profile on a hidden screen and turns each call of an Engine into
 * commands over one WebSocket. openFirefox writes the profile, starts the program, learns from
 * addressSaid where it listens, and gets from connect the send function that everything later goes
 * through. A session must exist before the other commands. The methods of the returned engine
 * share one tab, made while opening, by its context.
 */
const program = findProgram('firefox-esr', 'firefox')

/**
 * Whether there is a Firefox to test with. It takes Debian's packages firefox-esr and xvfb; FIREFOX=no leaves it out.
 */
export const hasFirefox = process.env.FIREFOX !== 'no' && program !== undefined && !!findProgram('Xvfb')

/** A screen for thumbs: touch, no hovering, and no animations. */
const SETTINGS = {
  'dom.w3c_touch_events.enabled': 1,
  'ui.primaryPointerCapabilities': 1,
  'ui.allPointerCapabilities': 1,
  'ui.prefersReducedMotion': 1,
}

type Send = <Answer = unknown>(method: string, params: object) => Promise<Answer>

/** It closes with the test. */
export async function openFirefox(): Promise<Engine> {
  const home = await mkdtemp(join(tmpdir(), 'firefox-'))
  // Registered before the screen and Firefox are started, so it runs after both have ended and
  // nothing writes to the folder any more.
  onTestFinished(() => rm(home, { recursive: true, force: true, maxRetries: 5 }))
  const lines = Object.entries(SETTINGS).map(([name, value]) => `user_pref('${name}', ${value});\n`)
  await writeFile(join(home, 'user.js'), lines.join(''))
  // Port 0 lets Firefox pick a free port itself, which is why its address has to be read from
  // stderr below.
  const firefox = start(program ?? 'firefox', ['--no-remote', '--profile', home, '--remote-debugging-port', '0'], {
    env: { ...process.env, HOME: home, DISPLAY: await openScreen() },
    stdio: ['ignore', 'ignore', 'pipe'],
  })
  const send = await connect(await addressSaid(firefox.stderr as NodeJS.ReadableStream))
  await send('session.new', { capabilities: { alwaysMatch: { unhandledPromptBehavior: { file: 'ignore' } } } })
  // Otherwise, a file chooser closes before the test has chosen.
  await send('session.subscribe', { events: ['input.fileDialogOpened'] })
  const tabs = async () => (await send<{ contexts: Tab[] }>('browsingContext.getTree', {})).contexts
  // Listed before the new tab exists, so that the loop below closes only the old ones.
  const before = await tabs()
  // Use a new tab: the first one may still be on its way to Firefox's own page.
  const { context } = await send<Tab>('browsingContext.create', { type: 'tab' })
  for (const tab of before) await send('browsingContext.close', tab)
  await send('browsingContext.setViewport', { context, viewport: SCREEN })
  // Arguments and answer cross as JSON text. A function that returns nothing gives undefined,
  // which JSON cannot write, so it becomes null on the way.
  const run = async (code: string, ...args: readonly unknown[]) => {
    const { result, exceptionDetails } = await send<Ran>('script.callFunction', {
      functionDeclaration: `async (args) => JSON.stringify(await (${code})(...JSON.parse(args)) ?? null)`,
      arguments: [{ type: 'string', value: JSON.stringify(args) }],
      awaitPromise: true,
      target: { context },
    })
    // An error thrown in the page comes as part of a successful answer, so send does not reject
    // for it.
    if (exceptionDetails) throw new Error(`Firefox: ${exceptionDetails.text}`)
    return JSON.parse(result?.value ?? 'null')
  }
  return {
    open: async (url) => void (await send('browsingContext.navigate', { context, url, wait: 'complete' })),
    run: (code, ...args) => run(String(code), ...args),
    act: async (actions) => void (await send('input.performActions', { context, actions })),
    async choose(selector, file) {
      const locator = { type: 'css', value: selector }
      const { nodes } = await send<{ nodes: object[] }>('browsingContext.locateNodes', { context, locator })
      await send('input.setFiles', { context, element: nodes[0], files: [file] })
    },
    async picture() {
      const { data } = await send<{ data: string }>('browsingContext.captureScreenshot', { context })
      return Buffer.from(data, 'base64')
    },
    async closeTabs() {
      // Counted before closing and with the engine's own tab: if the page opened two more, this
      // returns 3.
      const open = await tabs()
      for (const tab of open.filter((one) => one.context !== context)) await send('browsingContext.close', tab)
      await send('browsingContext.activate', { context })
      return open.length
    },
  }
}

interface Tab {
  context: string
}

interface Ran {
  result?: { value?: string }
  exceptionDetails?: { text: string }
}

/**
 * Skips lines until one names the socket. Leaving the loop closes the line reader, which pauses
 * the stream, hence the resume. If stderr ends first, the loop runs out and the error is thrown
 * instead of waiting on.
 */
async function addressSaid(stream: NodeJS.ReadableStream): Promise<string> {
  for await (const line of createInterface(stream)) {
    const address = /BiDi listening on (ws:\S+)/.exec(line)?.[1]
    if (address) {
      // Keep reading: otherwise Firefox waits as soon as it has more to say.
      stream.resume()
      return `${address}/session`
    }
  }
  throw new Error('Firefox ended before it could be driven.')
}

async function connect(address: string): Promise<Send> {
  const socket = new WebSocket(address)
  const waiting = new Map<number, (answer: { error?: string; message?: string; result?: unknown }) => void>()
  // Answers may come in any order, so the id finds the request. Events carry no id, match nothing
  // in the map and are dropped.
  socket.on('message', (text) => {
    const answer = JSON.parse(String(text))
    waiting.get(answer.id)?.(answer)
    waiting.delete(answer.id)
  })
  // Without this, requests still open when Firefox ends would never settle.
  socket.on('close', () => {
    for (const answer of waiting.values()) answer({ error: 'closed', message: 'It has ended.' })
  })
  await once(socket, 'open')
  let last = 0
  return <Answer>(method: string, params: object) =>
    new Promise<Answer>((resolve, reject) => {
      const id = ++last
      // The entry stands before the request is sent, so no answer can come too early for it.
      waiting.set(id, ({ error, message, result }) => {
        if (error) reject(new Error(`Firefox, ${method}: ${error}. ${message}`))
        else resolve(result as Answer)
      })
      socket.send(JSON.stringify({ id, method, params }))
    })
}
