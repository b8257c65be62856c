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

/** What an app that was ended still writes is nowhere. */
const NOWHERE: Storage = {
  length: 0,
  clear: () => {},
  getItem: () => null,
  key: () => null,
  removeItem: () => {},
  setItem: () => {},
}

/** Ends the app that runs: nothing of it reaches the device any more. */
let end = () => {}

/** Starts the app anew, with none of its memory. */
export async function startApp({ hosts }: Network): Promise<Quenrix> {
  end()
  vi.resetModules()
  const [
    { stopClock },
    { setHosts },
    { useRequest: answerRequests },
    { useStorage: keepIn },
    { installMobileFacade },
    { session },
    { dataFiles },
  ] = await Promise.all([
    import('#common/clock.ts'),
    import('#common/hosts.ts'),
    import('#common/request.ts'),
    import('#common/storage/storage.ts'),
    import('#facade/frame.ts'),
    import('#facade/session.ts'),
    import('#phone/phone.ts'),
  ])
  setHosts(hosts)
  window.reportToLog = () => {}
  installMobileFacade()
  end = () => {
    for (const name of Object.keys(dataFiles)) Reflect.set(dataFiles, name, () => never)
    // Nor any service.
    answerRequests(() => never)
    // Whatever it did after a pause, it would do with the wallet of the next app.
    stopClock()
    keepIn(NOWHERE)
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

/** What becomes of one thing that the app asks a service, or writes to the device. */
type Fate = 'goes well' | 'is unanswered' | 'never ends' | 'ends the app before it' | 'ends the app after it'

/** Runs the work with a fate for each of its steps. Answers what it was doing when the app ended; null when it was through before. */
async function withFates(fateOf: () => Fate, work: () => Promise<unknown>): Promise<string | null> {
  let die = (_at: string) => {}
  let isThrough = false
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
    const fate = isThrough ? 'goes well' : fateOf()
    if (fate === 'goes well') return overTheNetwork(...args)
    if (fate === 'never ends') return never
    if (fate !== 'ends the app before it') {
      const answered = await overTheNetwork(...args)
      await answered.clone().arrayBuffer()
      if (isThrough) return answered
    }
    if (fate === 'is unanswered') throw new TypeError('fetch failed')
    return kill(at)
  }
  const { setItem, removeItem } = localStorage
  const writing =
    <Args extends [key: string, ...string[]]>(write: (...args: Args) => void) =>
    (...args: Args) => {
      const fate = isThrough ? 'goes well' : fateOf()
      // It is done at once, or not at all: until the step that ends it is through, the app lives on.
      if (fate !== 'ends the app before it') write(...args)
      if (fate.startsWith('ends')) void kill(args[0])
    }
  Object.assign(localStorage, { setItem: writing(setItem), removeItem: writing(removeItem) })
  const through = () => {
    // What still runs beside it must not end the app that the test goes on with.
    isThrough = true
    return null
  }
  try {
    return await Promise.race([died, work().then(through)])
  } finally {
    // What ran beside it comes to its own next step.
    await new Promise((done) => setTimeout(done, 10))
    Object.assign(localStorage, { setItem, removeItem })
    answer = overTheNetwork
  }
}

/**
 * Kills the app at the nth thing that the work asks a service or writes to the browser's storage: whoever counts up from 1 kills
 * it at every step. Answers what it was doing, or null when the work was through before.
 */
export function killedAtStep(
  nth: number,
  when: 'before' | 'after',
  work: () => Promise<unknown>,
): Promise<string | null> {
  let steps = 0
  const fateOf = (): Fate => {
    steps++
    if (steps === nth) return `ends the app ${when} it`
    return steps < nth ? 'goes well' : 'never ends'
  }
  return withFates(fateOf, work)
}

/** The app lives on, but the answer to the nth step is lost, and to `more` after it. */
export function unansweredAtStep(nth: number, more: number, work: () => Promise<unknown>): Promise<string | null> {
  let steps = 0
  const fateOf = (): Fate => {
    steps++
    return steps >= nth && steps <= nth + more ? 'is unanswered' : 'goes well'
  }
  return withFates(fateOf, work)
}

/** How many steps the work takes when nothing goes wrong. */
export async function stepsOf(work: () => Promise<unknown>): Promise<number> {
  let steps = 0
  await withFates(() => {
    steps++
    return 'goes well'
  }, work)
  return steps
}
