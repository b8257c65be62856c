import { scrypt } from 'hash-wasm'
import type { Bytes } from '#common/bytes.ts'

/** What a key is made from. */
export interface KeyRecipe {
  password: string
  salt: Bytes
  /** scrypt's N: a power of two. */
  cost: number
}

/** Makes a 32-byte key from a password. Takes most of a second and 128 MB, so pages do this in a worker. */
export async function runScrypt({ password, salt, cost }: KeyRecipe): Promise<Bytes> {
  const key = await scrypt({
    password,
    salt,
    costFactor: cost,
    blockSize: 8,
    parallelism: 1,
    hashLength: 32,
    outputType: 'binary',
  })
  return key as Bytes
}
