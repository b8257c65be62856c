/*
 * Signs with our code and verifies with the BSV library, so both must hash the message alike.
 */
import { BSM, PublicKey, Signature } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { toHex, utf8 } from '#common/bytes.ts'
import { publicKeyOf } from './curve.ts'
import { signMessage } from './signed-message.ts'

// The last message has 400 bytes in UTF-8, so its length prefix needs three bytes.
test.each(['', 'Quenrix', 'ü'.repeat(200)])('the BSV library accepts a signature of "%s"', (message) => {
  const key = Uint8Array.from({ length: 32 }, (_, i) => i + 1)
  const signed = Signature.fromCompact(signMessage(key, message), 'base64')
  expect(BSM.verify([...utf8(message)], signed, PublicKey.fromString(toHex(publicKeyOf(key))))).toBe(true)
})
