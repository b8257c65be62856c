// Texts that a site wants signed, sealed or opened, and its own transactions.
import { ECIES, PrivateKey, PublicKey, Transaction } from '@bsv/sdk'
import { signMessage as sign } from '#chain/keys/signed-message.ts'
import { type Bytes, fromBase64, fromHex, fromUtf8, isHex, toBase64, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { cleanText, shortened } from '../clean-text.ts'
import { type PageArgs, textsIn } from '../page-args.ts'
import { isIdentity, keyFor, shown, type Tag, tagIn, type YoursState } from './state.ts'

const AT_ONCE = 50

/** The bytes of a message in the encoding that its page names. */
function bytesOf({ message, encoding }: PageArgs): Bytes {
  const text = String(message ?? '')
  try {
    if (encoding === 'hex') return fromHex(text)
    if (encoding === 'base64') return fromBase64(text)
  } catch {
    throw new Failure('invalid', `That message is not ${encoding}.`)
  }
  return utf8(text)
}

/**
 * Says what would be signed. A text is shown even if it comes as hex or base64: the page must not hide from the user
 * what they sign.
 */
function whatIsSigned(bytes: Bytes, { encoding }: PageArgs): string {
  const text = fromUtf8(bytes)
  const words = cleanText(text, text.length)
  const isCoded = encoding === 'hex' || encoding === 'base64'
  if (isCoded && /[^\P{Cc}\s]|\ufffd|^$/u.test(text)) return `${bytes.length} bytes`
  return `"${shortened(words, 200)}"`
}

/** Says whose key signs or opens the messages. A site can also name the identity's own key by a tag. */
const whoseKey = (tag: Tag | null): string =>
  tag && !isIdentity(tag) ? `your key for ${cleanText(tag.label, 40)}/${cleanText(tag.id, 40)}` : 'you'

export async function signMessage(yours: YoursState, args: PageArgs, site: string) {
  const bytes = bytesOf(args)
  const tag = tagIn(args, site)
  const what = whatIsSigned(bytes, args)
  await yours.permissions.confirm({
    originator: site,
    action: 'guarded',
    title: 'Sign this message?',
    reason: `${site} wants you to sign ${what} as ${whoseKey(tag)}. Sign only if you know why it asks.`,
    detail:
      'A signed message proves to the site that this wallet said it. It moves nothing, but it can sign you in. Allow it only if you are signing in or doing something there yourself.',
  })
  const key = keyFor(yours, tag, site)
  return {
    ...shown(key),
    sig: sign(key, bytes),
    message: args.message,
    derivationTag: tag ?? { label: 'yours', id: 'identity', domain: '', meta: {} },
  }
}

/** Sends a transaction that the page made. The wallet has no part in it. */
export async function broadcast({ wallet }: YoursState, args: PageArgs): Promise<string> {
  if (args.fund)
    throw new Failure('refused', "Quenrix does not pay for a page's own transaction; send with sendBsv instead.")
  return wallet.broadcastRaw(plainHexOf(String(args.rawtx ?? ''), args.format))
}

function plainHexOf(text: string, format: unknown): string {
  try {
    if (!text || !isHex(text)) throw new TypeError('Not hex.')
    if (format === 'beef') return Transaction.fromHexBEEF(text).toHex()
    if (format === 'ef') return Transaction.fromHexEF(text).toHex()
    return Transaction.fromHex(text).toHex()
  } catch (cause) {
    throw new Failure('invalid', 'That is not a transaction.', { cause })
  }
}

/**
 * Seals one copy for each receiver, each with a new random key. With the user's own key, equal texts would look equal
 * once sealed, and a site could check its guesses at what they say.
 */
export function encrypt(_: YoursState, args: PageArgs): string[] {
  const readers = textsIn(args, 'pubKeys')
  if (readers.length < 1 || readers.length > AT_ONCE)
    throw new Failure('invalid', 'Say who it is for: one to fifty public keys.')
  const message = [...bytesOf(args)]
  return readers.map((reader) => {
    const sealed = ECIES.electrumEncrypt(message, PublicKey.fromString(reader), PrivateKey.fromRandom())
    return toBase64(Uint8Array.from(sealed))
  })
}

export async function decrypt(yours: YoursState, args: PageArgs, site: string): Promise<string[]> {
  const messages = textsIn(args, 'messages')
  if (messages.length < 1 || messages.length > AT_ONCE) throw new Failure('invalid', 'One to fifty messages.')
  const tag = tagIn(args, site)
  const what = messages.length === 1 ? 'a message' : `${messages.length} messages`
  await yours.permissions.confirm({
    originator: site,
    action: 'guarded',
    title: 'Open sealed messages?',
    reason: `${site} wants to read ${what} sealed to ${whoseKey(tag)}.`,
    detail: 'The site will see what they say. Allow it only if you are reading your own messages there.',
  })
  const key = new PrivateKey([...keyFor(yours, tag, site)])
  return messages.map((message) => toBase64(Uint8Array.from(ECIES.electrumDecrypt([...fromBase64(message)], key))))
}
