// The wallets that pages look for: window.CWI (BRC-100), and window.yours, also known as window.panda.
import { APP_METHODS, VERSION, YOURS_METHODS } from '../../app-wallet/methods.ts'
import type { Channel } from './channel.ts'
import { define } from './define.ts'

type Calls = Record<string, (args?: unknown) => Promise<unknown>>

const callsOf = ({ call }: Channel, names: readonly string[], prefix = ''): Calls =>
  Object.fromEntries(names.map((name) => [name, (args?: unknown) => call(prefix + name, args)]))

/**
 * `isHeard` says whether the app answers this page. If it does, the page gets the version without asking the app:
 * libraries only wait a second for the version, and a busy phone may take longer.
 */
export function offerBrc100(channel: Channel, isHeard: boolean): void {
  const wallet = {}
  const calls = callsOf(channel, APP_METHODS)
  if (isHeard) calls.getVersion = async () => ({ version: VERSION })
  // Don't freeze this object: libraries put it into a proxy that hands out functions of its own, which a frozen object
  // forbids.
  for (const [name, value] of Object.entries({ __quenrix: true, ...calls }))
    Object.defineProperty(wallet, name, { value, enumerable: true, writable: false, configurable: true })
  define('CWI', Object.preventExtensions(wallet))
}

type Listener = () => void

export function offerYours(channel: Channel): void {
  const listeners = new Map<unknown, Set<Listener>>([
    ['signedOut', new Set()],
    ['switchAccount', new Set()],
  ])
  addEventListener('messageFromNative', (event) => {
    const detail = (event as CustomEvent<{ quenrix?: unknown; yoursEvent?: unknown } | null>).detail
    if (detail?.quenrix !== 1) return
    for (const listener of listeners.get(detail.yoursEvent) ?? [])
      try {
        listener()
      } catch {
        // The other listeners must still hear of the event.
      }
  })
  const wallet = Object.freeze({
    isReady: true,
    on(event: unknown, listener: unknown) {
      if (typeof listener === 'function') listeners.get(event)?.add(listener as Listener)
    },
    removeListener(event: unknown, listener: unknown) {
      listeners.get(event)?.delete(listener as Listener)
    },
    ...callsOf(channel, YOURS_METHODS, 'yours.'),
  })
  define('yours', wallet)
  define('panda', wallet)
}

/** Offers the phone's speech. Only the town game may use it. */
export function offerVoice({ call }: Channel): void {
  const speak = (text: unknown, { rate, pitch, volume }: Record<string, unknown> = {}) =>
    call('quenrix.say', { text: String(text ?? ''), rate, pitch, volume })
  define('quenrixVoice', Object.freeze({ speak, stop: () => call('quenrix.hush') }), false)
}
