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
  const [{ setHosts }, { installMobileFacade }, { session }, { dataFiles }] = await Promise.all([
    import('#common/hosts.ts'),
    import('#facade/frame.ts'),
    import('#facade/session.ts'),
    import('#phone/phone.ts'),
  ])
  setHosts(hosts)
  window.reportToLog = () => {}
  installMobileFacade()
  end = () => {
    for (const name of Object.keys(dataFiles)) Reflect.set(dataFiles, name, () => never)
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
