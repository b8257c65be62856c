// Drives WebKitGTK, which has Safari's engine, by its own WebDriver and on its own screen.
import { once } from 'node:events'
import { createServer } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'
import { type Engine, findProgram, openScreen, SCREEN, start } from './engine.ts'

/**
 * Whether there is a WebKit to test with. It takes Debian's packages webkit2gtk-driver and xvfb; WEBKIT=no leaves it
 * out.
 */
export const hasWebKit = process.env.WEBKIT !== 'no' && !!findProgram('WebKitWebDriver') && !!findProgram('Xvfb')

const LOOK_MS = 50
/** Full screen, because the bar with its buttons is wider than a phone. */
const PAGE_ONLY = { alwaysMatch: { 'webkitgtk:browserOptions': { args: ['--automation', '--full-screen'] } } }

/** It closes with the test. */
export async function openWebKit(): Promise<Engine> {
  const port = await freePort()
  const env = { ...process.env, DISPLAY: await openScreen() }
  start('WebKitWebDriver', [`--port=${port}`], { env, stdio: 'ignore' })
  const driver = `http://127.0.0.1:${port}`
  while (!(await fetch(`${driver}/status`).catch(() => null))) await sleep(LOOK_MS)
  const { sessionId } = await ask<{ sessionId: string }>('POST', `${driver}/session`, { capabilities: PAGE_ONLY })
  const session = `${driver}/session/${sessionId}`
  await ask('POST', `${session}/window/rect`, SCREEN)
  const first = await ask<string>('GET', `${session}/window`)
  const run = <Answer>(code: string, ...args: readonly unknown[]) =>
    ask<Answer>('POST', `${session}/execute/async`, {
      script: `const args = [...arguments], done = args.pop(); Promise.resolve((${code})(...args)).then(done)`,
      args,
    })
  return {
    async open(url) {
      await ask('POST', `${session}/url`, { url })
      await run(String(openNoChooser))
    },
    run: (code, ...args) => run(String(code), ...args),
    act: (actions) => ask('POST', `${session}/actions`, { actions }),
    async choose(selector, file) {
      const found = await ask<object>('POST', `${session}/element`, { using: 'css selector', value: selector })
      await ask('POST', `${session}/element/${Object.values(found)[0]}/value`, { text: file })
    },
    picture: async () => Buffer.from(await ask<string>('GET', `${session}/screenshot`), 'base64'),
    async closeTabs() {
      const open = await ask<string[]>('GET', `${session}/window/handles`)
      for (const handle of open.filter((one) => one !== first)) {
        await ask('POST', `${session}/window`, { handle })
        await ask('DELETE', `${session}/window`)
      }
      await ask('POST', `${session}/window`, { handle: first })
      return open.length
    },
  }
}

/**
 * Runs in the page. The driver closes a file chooser as soon as it opens, before the test has chosen, so none must
 * open.
 */
function openNoChooser(): void {
  HTMLInputElement.prototype.showPicker = () => {}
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
