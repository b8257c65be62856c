// The app as a phone treats it: killed in the middle of anything, and opened again from what the device keeps.
import 'fake-indexeddb/auto'
import { IDBFactory } from 'fake-indexeddb'
import './page-in-node.ts'
import { vi } from 'vitest'
import type { Quenrix } from '#common/types/facade.ts'
import type { Network } from '../network/open.ts'

export const PASSWORD = 'correct horse battery'

const never = new Promise<never>(() => {})
const overTheNetwork = globalThis.fetch
let answer: typeof fetch = overTheNetwork
// Libraries take the function that they find when they load.
globalThis.fetch = (...args) => answer(...args)

/** Ends the app that runs: nothing of it reaches the device any more. */
let end = () => {}

/** Starts the app anew, with none of its memory. */
export async function startApp({ hosts }: Network): Promise<Quenrix> {
  end()
  vi.resetModules()
  const [{ setHosts }, { useRequest: answerRequests }, { installMobileFacade }, { session }, { dataFiles }] =
    await Promise.all([
      import('#common/hosts.ts'),
      import('#common/request.ts'),
      import('#facade/frame.ts'),
      import('#facade/session.ts'),
      import('#phone/phone.ts'),
    ])
  setHosts(hosts)
  window.reportToLog = () => {}
  installMobileFacade()
  end = () => {
    for (const name of Object.keys(dataFiles)) Reflect.set(dataFiles, name, () => never)
    // Nor any service: a pause that ends later would go on with a payment.
    answerRequests(() => never)
    session.endWork()
  }
  return window.quenrix
}

/** An empty phone, on which somebody makes a wallet or types their words. */
export async function newPhone(network: Network, phrase?: string): Promise<Quenrix> {
  const starting = startApp(network)
  localStorage.clear()
  globalThis.indexedDB = new IDBFactory()
  const app = await starting
  await app.vault.create(PASSWORD, phrase)
  return app
}

/** A network of its own, and the app on it with a wallet just made. */
export async function firstApp(): Promise<{ network: Network; app: Quenrix }> {
  // Those that the test itself has loaded, too.
  const [{ openNetwork }, { setHosts }, { lendCurveToLibrary }] = await Promise.all([
    import('../network/open.ts'),
    import('#common/hosts.ts'),
    import('#chain/keys/library-backend.ts'),
  ])
  const network = await openNetwork()
  setHosts(network.hosts)
  lendCurveToLibrary()
  const app = await startApp(network)
  await app.vault.create(PASSWORD)
  return { network, app }
}

/** Starts it and opens the wallet, as its user does after a crash. */
export async function openApp(network: Network): Promise<Quenrix> {
  const app = await startApp(network)
  await app.vault.unlock(PASSWORD)
  return app
}

/**
 * Runs the work until the app asks for an address with this text in it, and kills it there: before the service hears of it, or
 * when it has done its part and its answer is on the way.
 */
export async function killedAt(part: string, when: 'asking' | 'answered', work: () => Promise<unknown>): Promise<void> {
  const reached = new Promise<void>((resolve) => {
    answer = async (...args) => {
      const [asked] = args
      if (!(asked instanceof Request ? asked.url : String(asked)).includes(part)) return overTheNetwork(...args)
      if (when === 'answered') await (await overTheNetwork(...args)).arrayBuffer()
      end()
      resolve()
      return never
    }
  })
  const done = work().then(() => {
    throw new Error(`It was through before it asked for ${part}.`)
  })
  try {
    await Promise.race([reached, done])
  } finally {
    answer = overTheNetwork
  }
}

/**
 * The same at the nth thing that the work asks a service or writes to the browser's storage: whoever counts up from 1 kills the
 * app at every step. Answers what it was doing, or null when the work was through before.
 */
export async function killedAtStep(
  nth: number,
  when: 'before' | 'after',
  work: () => Promise<unknown>,
): Promise<string | null> {
  let steps = 0
  let die = (_at: string) => {}
  const died = new Promise<string>((resolve) => {
    die = resolve
  })
  const kill = (at: string) => {
    end()
    die(at)
    return never
  }
  answer = async (...args) => {
    const [asked] = args
    const at = asked instanceof Request ? asked.url : String(asked)
    steps++
    if (steps < nth) return overTheNetwork(...args)
    if (steps > nth) return never
    if (when === 'after') await (await overTheNetwork(...args)).arrayBuffer()
    return kill(at)
  }
  const { setItem, removeItem } = localStorage
  const writing =
    <Args extends [key: string, ...string[]]>(write: (...args: Args) => void) =>
    (...args: Args) => {
      steps++
      if (steps < nth || (steps === nth && when === 'after')) write(...args)
      if (steps === nth) void kill(args[0])
    }
  Object.assign(localStorage, { setItem: writing(setItem), removeItem: writing(removeItem) })
  try {
    return await Promise.race([died, work().then(() => null)])
  } finally {
    // What ran beside it comes to its own next step.
    await new Promise((done) => setTimeout(done, 10))
    Object.assign(localStorage, { setItem, removeItem })
    answer = overTheNetwork
  }
}
