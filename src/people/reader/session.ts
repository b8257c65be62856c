// Sessions with the reader: the identity signs once, and later calls carry the token it got.
import { now, unixNow } from '#common/clock.ts'
import { listen } from '#common/events.ts'
import type { Shape } from '#common/shape.ts'
import { bodyOf, jsonPost, type ReaderAnswer, readerAnswer, refusalOf } from '#reader/answer.ts'

export interface ReaderSession {
  token: string
  /** The identity address that the reader knows the caller by. */
  addr: string
}

const MAX_READER_SESSIONS = 8
const IDENTITY_ADDRESS_KEEP_MS = 1500

/** By identity address, the one opened last at the end. */
const readerSessions = new Map<string, ReaderSession>()
let lastReaderSession: ReaderSession | null = null
let identity: { address: string | null; readAt: number } | null = null

// Stays for the page's life, like the sessions.
listen('quenrix:signer', () => {
  identity = null
})

/** The identity address of the open wallet, at most 1.5 seconds old; null while it is locked. */
export async function cachedIdentityAddress(): Promise<string | null> {
  if (identity && now() - identity.readAt < IDENTITY_ADDRESS_KEEP_MS) return identity.address
  const readAt = now()
  const address = await window.quenrix.wallet.identityAddress().then(
    (known) => known.address || null,
    () => null,
  )
  identity = { address, readAt }
  return address
}

/** The session of the identity in front; opens one when there is none. */
export async function openReaderSession(): Promise<ReaderSession> {
  const address = await cachedIdentityAddress()
  const known = address === null ? lastReaderSession : readerSessions.get(address)
  if (known) {
    lastReaderSession = known
    return known
  }
  const { pub, sig, t } = await window.quenrix.wallet.signRecord({ p: 'morvik-session', t: unixNow() })
  const answer = await readerAnswer('/api/session', jsonPost({ pub, sig, t }))
  const { token, addr } = answer.body
  if (!answer.ok || typeof token !== 'string' || typeof addr !== 'string' || !token || !addr)
    throw refusalOf(answer, 'could not open a session with the reader')

  const session = { token, addr }
  // Another identity may have come to the front meanwhile: the session is then not the one of `address`.
  if (address !== (await cachedIdentityAddress())) return session
  if (address !== null) keep(address, session)
  lastReaderSession = session
  return session
}

function keep(address: string, session: ReaderSession): void {
  readerSessions.delete(address)
  readerSessions.set(address, session)
  for (const oldest of readerSessions.keys()) {
    if (readerSessions.size <= MAX_READER_SESSIONS) return
    readerSessions.delete(oldest)
  }
}

/** Forgets the session of the identity in front, or all when that is not known. */
export function dropReaderSession(): void {
  if (identity?.address) readerSessions.delete(identity.address)
  else readerSessions.clear()
  lastReaderSession = null
  identity = null
}

async function askWith({ token }: ReaderSession, path: string, init: RequestInit): Promise<ReaderAnswer> {
  const headers = new Headers(init.headers)
  headers.set('x-morvik-session', token)
  return readerAnswer(`${path}${path.includes('?') ? '&' : '?'}session=${token}`, { ...init, headers })
}

const isForgotten = ({ status, body }: ReaderAnswer): boolean =>
  status === 403 && /connect|not your conversation/.test(String(body.error ?? ''))

/** Asks the reader as the identity in front, and reads the answer by a shape. */
export const sessionFetch = async <Value>(path: string, shape: Shape<Value>, init?: RequestInit): Promise<Value> =>
  bodyOf(await sessionAnswer(path, init), shape)

/** The answer as it came. A session that the reader no longer knows is opened anew, once. */
export async function sessionAnswer(path: string, init: RequestInit = {}): Promise<ReaderAnswer> {
  const answer = await askWith(await openReaderSession(), path, init)
  if (!isForgotten(answer)) return answer
  dropReaderSession()
  return askWith(await openReaderSession(), path, init)
}
