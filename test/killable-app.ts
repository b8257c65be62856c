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

/** How many apps have run. */
let apps = 0

/** Ends the app that runs: nothing of it reaches the device any more. */
let end = () => {}

/** Starts the app anew, with none of its memory. */
export async function startApp({ hosts }: Network): Promise<Quenrix> {
  end()
  apps++
  // What the one before was still loading would come from the new one, and go on with its wallet.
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
 * when it has done its part and its answer is on the way. The app lives on until `meanwhile` is through.
 */
export async function killedAt(
  part: string,
  when: 'asking' | 'answered',
  work: () => Promise<unknown>,
  meanwhile?: () => Promise<unknown>,
): Promise<void> {
  const reached = new Promise<void>((resolve) => {
    answer = async (...args) => {
      const [asked] = args
      if (!(asked instanceof Request ? asked.url : String(asked)).includes(part)) return overTheNetwork(...args)
      if (when === 'answered') await (await overTheNetwork(...args)).arrayBuffer()
      if (meanwhile) await meanwhile()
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
type Fate =
  | 'goes well'
  | 'is unanswered'
  | 'never ends'
  | 'ends the app before it'
  | 'ends the app after it'
  | 'sees the wallet locked'
  | 'sees something else happen'

/** An answer that comes late; who asked may give it up before, and an app that was ended hears none. */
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

/** Locks the wallet, which waits for what is under way; no test waits as long as a user. */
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
  /** When what the wallet is locked at has its answer. */
  late?: Promise<unknown>
  /** What else happens at a step, before its answer comes. */
  meanwhile?: () => Promise<unknown>
}

/**
 * Runs the work with a fate for each of its steps. Answers what it was doing when the app ended, or the wallet was locked; null when
 * it was through before.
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
      // It is done at once, or not at all: until the step that ends it is through, the app lives on.
      if (fate !== 'ends the app before it') write(...args)
      if (fate.startsWith('ends')) void kill(at)
      if (fate === 'sees the wallet locked') lock(at)
      if (fate === 'sees something else happen') setTimeout(() => void meanwhile())
    }
  Object.assign(localStorage, { setItem: writing(setItem), removeItem: writing(removeItem) })
  const through = () => {
    // What still runs beside it must not end the app that the test goes on with.
    isThrough = true
    return null
  }
  try {
    const at = await Promise.race([died, work().then(through)])
    return (await locked) ?? at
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

/**
 * The wallet is locked in the running app as the work comes to its nth step, or first asks for an address with a text in it. The work
 * goes on; the answer to that step comes with `late`. Answers what it was doing, or null when the work was through before.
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
 * Something else happens in the running app at the nth step of the work, or as it first asks for an address with a text in it. The work
 * goes on. Answers what it was doing then.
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
