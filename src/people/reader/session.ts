// Sessions with the reader: the identity signs once, and later calls carry the token it got.
import { now, unixNow } from '#common/clock.ts'
import { listen } from '#common/events.ts'
import { isQuestion, jsonPost, type ReaderAnswer, readAnswer, readerAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetch } from '#reader/reader.ts'

interface ReaderSession {
  token: string
  /** The identity address that the reader knows the caller by. */
  addr: string
}

const MAX_READER_SESSIONS = 8
const IDENTITY_ADDRESS_KEEP_MS = 1500

/** By identity address. The session opened last is at the end. */
const readerSessions = new Map<string, ReaderSession>()
let lastReaderSession: ReaderSession | null = null
let identity: { address: string | null; readAt: number } | null = null

// Never stop listening: the sessions last as long as the page, too.
listen('quenrix:signer', () => {
  identity = null
})

/** The identity address of the open wallet, at most 1.5 seconds old; null while it is locked. */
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

/** The session of the identity in front, or the last one used if nobody can say who is in front. Opens a new session if there is none. */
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
  // Another identity may have come to the front in the meantime, and then this is not the session of `address`.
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

/** Forgets the session of the identity in front, or all sessions if it is not known which identity that is. */
export function dropReaderSession(): void {
  if (identity?.address) readerSessions.delete(identity.address)
  else readerSessions.clear()
  lastReaderSession = null
  identity = null
}

/** Forgets all sessions. Call this when the wallet is locked: from then on, nothing private may be read in the user's name. */
export function forgetReaderSessions(): void {
  readerSessions.clear()
  lastReaderSession = null
  identity = null
}

/** An answer, and who asked for it. Code that stores the answer needs to know whose it is. */
interface SessionReply {
  response: Response
  /** The identity address of the session. */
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
 * Asks the reader in the user's session, and returns the answer as it came, for callers who want its bytes. If the reader no longer knows
 * the session, this opens a new one and asks once more. Pass `readerFetchOnce` as `fetch` for uploads.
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

/** The answer's JSON and status, even if it is a refusal. */
export const sessionAnswer = async (path: string, init?: RequestInit): Promise<ReaderAnswer> =>
  readAnswer((await sessionReply(path, init)).response, isQuestion(init))
