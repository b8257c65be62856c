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
// Libraries keep the function that they find when they load, so replace `fetch` once and change only `answer`.
globalThis.fetch = (...args) => answer(...args)

/** Where an app writes after it was ended: nowhere. */
const NOWHERE: Storage = {
  length: 0,
  clear: () => {},
  getItem: () => null,
  key: () => null,
  removeItem: () => {},
  setItem: () => {},
}

/** How many apps have run. */
let apps = 0

/** Ends the running app: nothing that it does reaches the device any more. */
let end = () => {}

/** Starts the app again, with none of its memory. */
export async function startApp({ hosts }: Network): Promise<Quenrix> {
  end()
  apps++
  // Wait for what the earlier app was still loading: it would get the new app's modules, and go on with its wallet.
  await vi.dynamicImportSettled()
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
    // Services never answer the ended app, either.
    answerRequests(() => never)
    // Anything that the ended app has planned for later would use the next app's wallet.
    stopClock()
    keepIn(NOWHERE)
    session.endWork()
  }
  return window.quenrix
}

/** Starts the app on an empty phone, where somebody makes a wallet or types their words. */
export async function newPhone(network: Network, phrase?: string): Promise<Quenrix> {
  const starting = startApp(network)
  localStorage.clear()
  globalThis.indexedDB = new IDBFactory()
  const app = await starting
  await app.vault.create(PASSWORD, phrase)
  return app
}

/** Opens a network of its own, and starts the app on it with a new wallet. */
export async function firstApp(): Promise<{ network: Network; app: Quenrix }> {
  // Also prepares the modules that the test itself has loaded.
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

/** Starts the app and opens the wallet, as its user does after a crash. */
export async function openApp(network: Network): Promise<Quenrix> {
  const app = await startApp(network)
  await app.vault.unlock(PASSWORD)
  return app
}

/**
 * Runs the work until the app requests an address that contains `part`, and kills the app there: before the service
 * hears of it, or once the service has done its part and the answer is on its way.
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

/** What becomes of one request to a service, or of one write to the device. */
type Fate =
  | 'goes well'
  | 'is unanswered'
  | 'never ends'
  | 'ends the app before it'
  | 'ends the app after it'
  | 'sees the wallet locked'
  | 'sees something else happen'

/**
 * An answer that comes only with `late`. The app may give up on it before, and an app that was ended never hears it.
 */
async function answeredLate(args: Parameters<typeof fetch>, late: Promise<unknown>): Promise<Response> {
  const [asked, { signal = asked instanceof Request ? asked.signal : null } = {}] = args
  const asking = apps
  const answered = await overTheNetwork(...args)
  await answered.clone().arrayBuffer()
  const givenUp = new Promise((resolve) => signal?.addEventListener('abort', resolve, { once: true }))
  await Promise.race([late, givenUp])
  signal?.throwIfAborted()
  return asking === apps ? answered : never
}

/** Locks the wallet, which first waits for what is under way. Tests don't wait as long as a user does. */
async function lockSoon(): Promise<void> {
  const { setTimeout } = globalThis
  const sooner = (task: (...args: unknown[]) => void, ms = 0, ...args: unknown[]) =>
    setTimeout(task, ms < 1_000 ? ms : ms / 5, ...args)
  globalThis.setTimeout = Object.assign(sooner, setTimeout) as typeof setTimeout
  await window.quenrix.vault.lock().finally(() => {
    globalThis.setTimeout = setTimeout
  })
}

interface Beside {
  /** When to answer the request at which the wallet is locked. */
  late?: Promise<unknown>
  /** What else happens at a step, before its answer comes. */
  meanwhile?: () => Promise<unknown>
}

/**
 * Runs the work with a fate for each of its steps. Returns the step at which the app was ended or the wallet was
 * locked; null if the work was done before that.
 */
async function withFates(
  fateOf: (at: string) => Fate,
  work: () => Promise<unknown>,
  { late = Promise.resolve(), meanwhile = async () => {} }: Beside = {},
): Promise<string | null> {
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
  let locked: Promise<string> | null = null
  const lock = (at: string) => {
    locked = lockSoon().then(() => at)
    void locked.then(die)
  }
  answer = async (...args) => {
    const [asked] = args
    const at = asked instanceof Request ? asked.url : String(asked)
    const fate = isThrough ? 'goes well' : fateOf(at)
    if (fate === 'goes well') return overTheNetwork(...args)
    if (fate === 'never ends') return never
    if (fate === 'sees the wallet locked') {
      lock(at)
      return answeredLate(args, late)
    }
    if (fate === 'sees something else happen') {
      const answered = await overTheNetwork(...args)
      await meanwhile()
      return answered
    }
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
      const [at] = args
      const fate = isThrough ? 'goes well' : fateOf(at)
      // A write is done at once, or not at all. After it, the app runs on until it next waits for something.
      if (fate !== 'ends the app before it') write(...args)
      if (fate.startsWith('ends')) void kill(at)
      if (fate === 'sees the wallet locked') lock(at)
      if (fate === 'sees something else happen') setTimeout(() => void meanwhile())
    }
  Object.assign(localStorage, { setItem: writing(setItem), removeItem: writing(removeItem) })
  const through = () => {
    // Work that still runs in the background must not end the app that the test goes on with.
    isThrough = true
    return null
  }
  try {
    const at = await Promise.race([died, work().then(through)])
    return (await locked) ?? at
  } finally {
    // Let work in the background get to its own next step.
    await new Promise((done) => setTimeout(done, 10))
    Object.assign(localStorage, { setItem, removeItem })
    answer = overTheNetwork
  }
}

/**
 * Kills the app at the nth request that the work makes, or write to the browser's storage. Count up from 1 to kill it
 * at every step. Returns that step, or null if the work was done before it.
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

/** Loses the answers to the nth step and to the `more` steps after it. The app lives on. */
export function unansweredAtStep(nth: number, more: number, work: () => Promise<unknown>): Promise<string | null> {
  let steps = 0
  const fateOf = (): Fate => {
    steps++
    return steps >= nth && steps <= nth + more ? 'is unanswered' : 'goes well'
  }
  return withFates(fateOf, work)
}

/**
 * Locks the wallet in the running app at the nth step of the work, or at the first step whose address contains a text.
 * The work goes on, and that step is answered with `late`. Returns the step, or null if the work was done before it.
 */
export function lockedAt(
  place: number | string,
  work: () => Promise<unknown>,
  late?: Promise<unknown>,
): Promise<string | null> {
  let steps = 0
  let isLocked = false
  const fateOf = (at: string): Fate => {
    steps++
    if (isLocked || !(typeof place === 'number' ? steps === place : at.includes(place))) return 'goes well'
    isLocked = true
    return 'sees the wallet locked'
  }
  return withFates(fateOf, work, late && { late })
}

/**
 * Lets something else happen in the running app at the nth step of the work, or at the first step whose address
 * contains a text. The work goes on. Returns the step.
 */
export async function metAt(
  place: number | string,
  meanwhile: () => Promise<unknown>,
  work: () => Promise<unknown>,
): Promise<string | null> {
  let steps = 0
  let met: string | null = null
  const fateOf = (at: string): Fate => {
    steps++
    if (met !== null || !(typeof place === 'number' ? steps === place : at.includes(place))) return 'goes well'
    met = at
    return 'sees something else happen'
  }
  await withFates(fateOf, work, { meanwhile })
  return met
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
