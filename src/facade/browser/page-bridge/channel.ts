// Connects a web page with the app. The app can't see which page or frame posted a message, so each document has a
// secret, and the app only answers calls that carry it. If this script runs first, the page itself can't read the
// secret: the script uses the browser's own functions, before the page can replace them.
import { newId } from '#common/random.ts'
import type { PageHandle } from './page-handle.ts'

interface Door {
  postMessage(message: unknown): void
}

interface Native {
  AndroidInterface?: Door
  mobileApp?: Door
  webkit?: { messageHandlers?: { messageHandler?: Door } }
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

const { parse, stringify } = JSON

/** Bytes travel as lists of numbers. */
const plain = (_: string, value: unknown): unknown =>
  value instanceof Uint8Array ? Array.from(value) : value instanceof ArrayBuffer ? [...new Uint8Array(value)] : value

const textOf = (value: unknown): string => stringify(value, plain) ?? 'null'

/** Finds out how this phone passes messages to the app; null outside the app. */
function findPost(): ((text: string) => void) | null {
  const { AndroidInterface, mobileApp, webkit } = window as Native
  if (AndroidInterface) return AndroidInterface.postMessage.bind(AndroidInterface)
  // On iPhones, `mobileApp` only passes messages on to this handler.
  const door = webkit?.messageHandlers?.messageHandler ?? mobileApp
  const post = door?.postMessage.bind(door)
  return post ? (text) => post(parse(text)) : null
}

/**
 * The channel of documents that the app does not answer: frames, pages outside the app, and sandboxed pages, which a
 * question to the user could not name.
 */
const closedChannel = (why: string): Channel => ({ call: () => Promise.reject(new Error(why)) })

/** Opens the channel of this document. The app answers through `handle`. */
export function openChannel(onWelcome: (page: { twetch: boolean }) => void): { channel: Channel; handle?: PageHandle } {
  if (window.top !== window) return { channel: closedChannel(IN_A_FRAME) }
  const post = findPost()
  if (!post || self.origin !== location.origin) return { channel: closedChannel(OUTSIDE) }

  const secret = newId()
  let lastId = 0
  const waiting = new Map<number, { resolve(result: unknown): void; reject(error: Error): void }>()
  let openCalls = () => {}
  /** Calls wait until the app knows the secret. */
  const isOpen = new Promise<void>((resolve) => {
    openCalls = resolve
  })

  /**
   * `more` is put together by hand: if the page has added a `toJSON` to all objects, `stringify` would call it and hand
   * it the secret.
   */
  const tell = (id: number, method: string, more: string) =>
    post(`{"detail":{"quenrix":1,"id":${id},"method":${textOf(method)}${more}}}`)

  async function call(method: string, args: unknown = {}): Promise<unknown> {
    const given = textOf(args)
    const id = ++lastId
    const answer = new Promise<unknown>((resolve, reject) => waiting.set(id, { resolve, reject }))
    await isOpen
    tell(id, method, `,"secret":"${secret}","args":${given}`)
    return answer
  }

  const handle: PageHandle = {
    welcome(offered, page) {
      // If the page has a form or picture named "title", `document.title` is that element.
      const title = typeof document.title === 'string' ? document.title : ''
      // If the address changes within the document, its secret stays the same, and this message tells the app so.
      tell(0, 'quenrix.here', `,"secret":"${secret}","offered":${textOf(offered)},"title":${textOf(title)}`)
      onWelcome(page)
      openCalls()
    },
    answer(to, { id, result, error }) {
      if (to !== secret) return
      const asked = waiting.get(id)
      waiting.delete(id)
      if (error === undefined) asked?.resolve(result)
      else asked?.reject(new Error(error))
    },
  }
  try {
    // Tell the app that this document is here: it may not have heard of a reload.
    tell(0, 'quenrix.here', '')
  } catch {
    // If this message fails, the app still asks the page who it is once the page has loaded.
  }
  return { channel: { call }, handle }
}
