// Sessions with the reader. The identity signs once, and later requests only carry a token.
import { now, unixNow } from '#common/clock.ts'
import { listen } from '#common/events.ts'
import { isQuestion, jsonPost, type ReaderAnswer, readAnswer, readerAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetch } from '#reader/reader.ts'

interface ReaderSession {
  token: string
  /** The address of the identity that the session belongs to. */
  addr: string
}

const MAX_READER_SESSIONS = 8
const IDENTITY_ADDRESS_KEEP_MS = 1500

/** The open sessions, by identity address. The newest one is last. */
const readerSessions = new Map<string, ReaderSession>()
let lastReaderSession: ReaderSession | null = null
let identity: { address: string | null; readAt: number } | null = null

// This listener is never removed, since the sessions last as long as the page.
listen('quenrix:signer', () => {
  identity = null
})

/** The address of the active identity; null while the wallet is locked. The answer may be up to 1.5 seconds old. */
async function cachedIdentityAddress(): Promise<string | null> {
  if (identity && now() - identity.readAt < IDENTITY_ADDRESS_KEEP_MS) return identity.address
  const readAt = now()
  const address = await window.quenrix.wallet.identityAddress().then(
    (known) => known.address || null,
    () => null,
  )
  identity = { address, readAt }
  return address
}

/**
 * Returns the active identity's session, and opens one if necessary. If the active identity is unknown, returns the
 * last session that was used.
 */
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
  // If another identity has become active in the meantime, don't store this session.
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

/** Forgets the active identity's session. If the active identity is unknown, forgets all sessions. */
export function dropReaderSession(): void {
  if (identity?.address) readerSessions.delete(identity.address)
  else readerSessions.clear()
  lastReaderSession = null
  identity = null
}

/** Forgets all sessions. Call this when the wallet is locked, so that nothing private can be read any more. */
export function forgetReaderSessions(): void {
  readerSessions.clear()
  lastReaderSession = null
  identity = null
}

interface SessionReply {
  response: Response
  /** The address of the identity that asked. */
  asker: string
}

type Fetch = typeof readerFetch

async function askWith({ token, addr }: ReaderSession, path: string, init: RequestInit, fetch: Fetch) {
  const headers = new Headers(init.headers)
  headers.set('x-morvik-session', token)
  const asked = `${path}${path.includes('?') ? '&' : '?'}session=${encodeURIComponent(token)}`
  return { response: await fetch(asked, { ...init, headers }), asker: addr }
}

async function isForgotten({ response }: SessionReply): Promise<boolean> {
  if (response.status !== 403) return false
  const { body } = await readAnswer(response.clone())
  return /connect|session|not your conversation/i.test(String(body.error ?? ''))
}

/**
 * Sends a request in the user's session. If the reader no longer knows the session, opens a new one and asks again. For
 * uploads, pass `readerFetchOnce` as `fetch`.
 */
export async function sessionReply(
  path: string,
  init: RequestInit = {},
  fetch: Fetch = readerFetch,
): Promise<SessionReply> {
  const reply = await askWith(await openReaderSession(), path, init, fetch)
  if (!(await isForgotten(reply))) return reply
  dropReaderSession()
  return askWith(await openReaderSession(), path, init, fetch)
}

/** Like `sessionReply`, but returns the answer's JSON and status. Does not throw if the reader refuses. */
export const sessionAnswer = async (path: string, init?: RequestInit): Promise<ReaderAnswer> =>
  readAnswer((await sessionReply(path, init)).response, isQuestion(init))
