import { aesKey } from '#chain/seals/aes.ts'
import { type Bytes, fromBase64, fromUtf8, joinBytes, toBase64 } from '#common/bytes.ts'
import { yieldToPage } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { parseJson } from '#common/json.ts'
import { longBase64, longUtf8 } from '#common/long-texts.ts'
import { randomBytes } from '#common/random.ts'
import { DEFAULT_SETTINGS, Settings } from '#common/settings.ts'
import { readAs } from '#common/shape.ts'
import type { VaultFile, WalletContents } from '#common/types/wallet-file.ts'
import { FILE_COST, newFileCost, passwordKey } from './password-key.ts'

const FILE_VERSION = 1
const TAG_BYTES = 16

/** Encrypts the wallet's contents under the password; only the number and names of the wallets stay readable. */
export async function seal(contents: WalletContents, password: string): Promise<VaultFile> {
  const salt = randomBytes(32)
  const iv = randomBytes(12)
  const cost = newFileCost()
  const key = await passwordKey(password, salt, cost)
  const hint = { sourceCount: contents.sources.length, labels: contents.sources.map((source) => source.label) }
  // For a large wallet, each step takes some milliseconds: let the page do its own work in between.
  const text = JSON.stringify(contents)
  await yieldToPage()
  const plain = await longUtf8(text)
  await yieldToPage()
  const sealed = new Uint8Array(
    await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await aesKey(key, 'encrypt'), plain),
  )
  key.fill(0)
  plain.fill(0)
  return {
    version: FILE_VERSION,
    kdf: { N: cost },
    salt: toBase64(salt),
    iv: toBase64(iv),
    tag: toBase64(sealed.subarray(-TAG_BYTES)),
    ciphertext: await longBase64(sealed.subarray(0, -TAG_BYTES)),
    hint,
  }
}

/** Opens a wallet file; settings it lacks get their defaults. */
export async function unseal(file: VaultFile, password: string): Promise<WalletContents> {
  if (file.version !== FILE_VERSION)
    throw new Failure('invalid', `This wallet file was written by a different version of Quenrix (v${file.version}).`)
  const [salt, iv, sealed] = bytesOf(file)
  const key = await passwordKey(password, salt, file.kdf?.N ?? FILE_COST)
  const plain = await crypto.subtle
    .decrypt({ name: 'AES-GCM', iv }, await aesKey(key, 'decrypt'), sealed)
    .catch((cause: unknown) => {
      throw new Failure('wrong-password', 'Wrong password.', { cause })
    })
    .finally(() => key.fill(0))
  try {
    return withDefaults(parseJson(fromUtf8(new Uint8Array(plain))) as WalletContents)
  } catch (cause) {
    throw damaged(cause)
  }
}

function bytesOf(file: VaultFile): [salt: Bytes, iv: Bytes, sealed: Bytes] {
  try {
    return [fromBase64(file.salt), fromBase64(file.iv), joinBytes(fromBase64(file.ciphertext), fromBase64(file.tag))]
  } catch (cause) {
    throw damaged(cause)
  }
}

const damaged = (cause: unknown) =>
  new Failure('damaged', 'The wallet file is damaged and could not be read.', { cause })

function withDefaults(contents: WalletContents): WalletContents {
  if (!Array.isArray(contents.sources)) throw new TypeError('The contents have no wallets.')
  return { ...contents, settings: readAs(Settings, contents.settings) ?? structuredClone(DEFAULT_SETTINGS) }
}
