// The way from a web page to the app and back. Everything that any page or frame posts arrives at the app alike, so the app
// gives each document a secret, and answers only calls that carry it.
import type { PageHandle } from './page-handle.ts'

interface Native {
  AndroidInterface?: { postMessage(text: string): void }
  mobileApp?: { postMessage(message: object): void }
}

export interface Answer {
  id: number
  result?: unknown
  error?: string
}

const OUTSIDE = 'Quenrix bridge is not available in this page'
const IN_A_FRAME = 'Quenrix answers only the page itself, not a frame inside it'

export interface Channel {
  call(method: string, args?: unknown): Promise<unknown>
}

/** Bytes travel as lists of numbers. */
const plain = (_: string, value: unknown): unknown =>
  value instanceof Uint8Array ? Array.from(value) : value instanceof ArrayBuffer ? [...new Uint8Array(value)] : value

function post(message: object): void {
  const { AndroidInterface, mobileApp } = window as Native
  const text = JSON.stringify({ detail: message }, plain)
  if (AndroidInterface) AndroidInterface.postMessage(text)
  else if (mobileApp) mobileApp.postMessage(JSON.parse(text))
  else throw new Error(OUTSIDE)
}

/** For frames, and for pages that their own host has cut off from its origin: they have no name that could be asked for. */
const closedChannel = (why: string): Channel => ({ call: () => Promise.reject(new Error(why)) })

/** Opens the channel of this document; `handle` is given to the app. */
export function openChannel(onWelcome: (page: { twetch: boolean }) => void): { channel: Channel; handle?: PageHandle } {
  if (window.top !== window) return { channel: closedChannel(IN_A_FRAME) }
  if (self.origin !== location.origin) return { channel: closedChannel(OUTSIDE) }

  let secret: string | null = null
  let lastId = 0
  const waiting = new Map<number, { resolve(result: unknown): void; reject(error: Error): void }>()
  /** Calls from before the secret was there. */
  const held: (() => void)[] = []

  const settle = ({ id, result, error }: Answer) => {
    const call = waiting.get(id)
    waiting.delete(id)
    if (error === undefined) call?.resolve(result)
    else call?.reject(new Error(error))
  }

  const call = (method: string, args: unknown = {}) =>
    new Promise<unknown>((resolve, reject) => {
      const { AndroidInterface, mobileApp } = window as Native
      if (!AndroidInterface && !mobileApp) throw new Error(OUTSIDE)
      const id = ++lastId
      waiting.set(id, { resolve, reject })
      const send = () => {
        try {
          post({ quenrix: 1, id, method, args, secret })
        } catch (error) {
          waiting.delete(id)
          reject(error)
        }
      }
      if (secret === null) held.push(send)
      else send()
    })

  const handle: PageHandle = {
    welcome(offered, page) {
      // A change of address within the document keeps its secret, and the app learns which one that is.
      secret ??= offered
      post({ quenrix: 1, id: 0, method: 'quenrix.here', secret, offered, title: document.title })
      onWelcome(page)
      for (const send of held.splice(0)) send()
    },
    answer(to, answer) {
      if (to === secret) settle(answer)
    },
  }
  try {
    // The app may not have heard of a reload.
    post({ quenrix: 1, id: 0, method: 'quenrix.here' })
  } catch {
    // It hears of every new address, too.
  }
  return { channel: { call }, handle }
}
