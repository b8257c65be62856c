// Encrypts ("seals") and decrypts data for pages and message boxes.
import { ProtoWallet, type WalletDecryptArgs, type WalletEncryptArgs } from '@bsv/sdk'
import { cipherKeyOf, openBytes, sealBytes } from '#chain/seals/aes.ts'
import type { Bytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { type KeyArgs, needBytes, type PageArgs } from '../page-args.ts'

/** The length of an empty text once it is sealed: the cipher's random bytes and its tag. */
const SHORTEST = 32 + 16

function keyFor({ keyDeriver }: ProtoWallet, key: KeyArgs): Promise<Bytes> {
  if (!keyDeriver) throw new Failure('locked', 'The wallet is locked.')
  return cipherKeyOf(keyDeriver, key)
}

export async function seal(proto: ProtoWallet, key: KeyArgs, args: PageArgs): Promise<{ ciphertext: number[] }> {
  const plaintext = Uint8Array.from(needBytes(args, 'plaintext'))
  return { ciphertext: listOf(await sealBytes(await keyFor(proto, key), plaintext)) }
}

export async function open(proto: ProtoWallet, key: KeyArgs, args: PageArgs): Promise<{ plaintext: number[] }> {
  const sealed = Uint8Array.from(needBytes(args, 'ciphertext'))
  const refuse = (cause?: unknown) =>
    new Failure('invalid', 'This was not sealed with that key, or it was changed since.', { cause })
  if (sealed.length < SHORTEST) throw refuse()
  const plaintext = await openBytes(await keyFor(proto, key), sealed).catch((cause: unknown) => {
    throw refuse(cause)
  })
  return { plaintext: listOf(plaintext) }
}

/** The library's wallet with the browser's cipher. With the library's own, a long message would stop the page. */
export class SealingProtoWallet extends ProtoWallet {
  override encrypt = (args: WalletEncryptArgs) => seal(this, args, { ...args })
  override decrypt = (args: WalletDecryptArgs) => open(this, args, { ...args })
}

/**
 * Turns bytes into the list of numbers that pages take. For some megabytes, `[...bytes]` would block the app for four
 * times as long.
 */
function listOf(bytes: Bytes): number[] {
  const list = new Array<number>(bytes.length)
  for (let at = 0; at < bytes.length; at++) list[at] = bytes[at] ?? 0
  return list
}
