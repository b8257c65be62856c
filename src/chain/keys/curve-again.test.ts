/*
 * Makes the mocked library fail once at instantiation and once at the first derivation, then
 * expects `publicKeyOf` to return a 33-byte key all the same.
 */
import type * as library from '@bitauth/libauth'
import { expect, test, vi } from 'vitest'
import { publicKeyOf } from './curve.ts'

vi.mock('@bitauth/libauth', async (load) => {
  const { instantiateSecp256k1, ...rest } = await load<typeof library>()
  const failure = new WebAssembly.RuntimeError('Out of bounds memory access')
  const begin = async (seed?: Uint8Array) => {
    const curve = await instantiateSecp256k1(seed)
    const { derivePublicKeyCompressed: derive } = curve
    // The failure belongs to one instance: a second `begin` would return a curve whose first
    // derivation throws again.
    const deriveLater = vi.fn(derive).mockImplementationOnce(() => {
      throw failure
    })
    return { ...curve, derivePublicKeyCompressed: deriveLater }
  }
  return { ...rest, instantiateSecp256k1: vi.fn(begin).mockRejectedValueOnce(failure) }
})

test("a key is made although Safari's WebAssembly fails twice, when it begins and at the first call", () => {
  expect(publicKeyOf(new Uint8Array(32).fill(7))).toHaveLength(33)
})
