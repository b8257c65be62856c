// Seals playlists so that only chosen apps can read them. The playlist is sealed once, and its key once for each app.
import { EncryptedMessage, PrivateKey, PublicKey } from '@bsv/sdk'
import { toBase64, toHex, utf8 } from '#common/bytes.ts'
import { breather, now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { parseJson, pick } from '#common/json.ts'
import { randomBytes } from '#common/random.ts'
import { readerFetch } from '#reader/reader.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { wifOf } from '../keys/wif.ts'
import { sealBytes } from './aes.ts'

const SEAL_APPS_MAX = 8
const APPS_KEPT_MS = 60_000

/** `data` and `key` are Base64, `pub` is hex. */
interface SealedForApps {
  data: string
  to: { pub: string; key: string; app?: string }[]
}

/** An app of the reader's directory that publishes a key for playlists. */
interface SealingApp {
  seal: string
  [field: string]: unknown
}

/** Whether a value is a compressed public key in lower-case hex. */
export const isSealKey = (text: unknown): text is string => typeof text === 'string' && /^0[23][0-9a-f]{64}$/.test(text)

/** A key pair for an app that wants to read sealed playlists. */
export function newSealKey(): { pub: string; wif: string } {
  const key = randomBytes(32)
  return { pub: toHex(publicKeyOf(key)), wif: wifOf(key) }
}

/** Seals a JSON value so that the first eight of the apps that have a key can read it. */
export async function sealForApps(
  payload: unknown,
  apps: readonly { pub: string; app?: string }[],
): Promise<SealedForApps> {
  const readers = apps.filter(({ pub }) => isSealKey(pub)).slice(0, SEAL_APPS_MAX)
  if (readers.length === 0) throw new Failure('invalid', 'Pick an app to seal it for.')
  const key = randomBytes(32)
  const to: SealedForApps['to'] = []
  const breathe = breather()
  for (const { pub, app } of readers) {
    await breathe()
    const sender = new PrivateKey([...randomBytes(32)])
    const envelope = EncryptedMessage.encrypt([...key], sender, PublicKey.fromString(pub))
    to.push({ pub, key: toBase64(Uint8Array.from(envelope)), ...(app && { app }) })
  }
  return { data: toBase64(await sealBytes(key, utf8(JSON.stringify(payload)))), to }
}

let kept: { apps: SealingApp[]; at: number } | null = null

const isSealingApp = (app: unknown): app is SealingApp => isSealKey(pick(app, 'seal'))

/** The apps that a playlist can be sealed for. The list is kept for a minute. */
export async function sealingApps(): Promise<SealingApp[]> {
  if (kept && now() - kept.at < APPS_KEPT_MS) return kept.apps
  const answer = await readerFetch('/api/apps?limit=500', { cache: 'no-store' })
  if (!answer.ok) throw new Failure('busy', `the network answered ${answer.status}`)
  const listed = pick(parseJson(await answer.text()), 'apps')
  kept = { apps: Array.isArray(listed) ? listed.filter(isSealingApp) : [], at: now() }
  return kept.apps
}
