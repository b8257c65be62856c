// A lock that several parties guard only opens if enough of them sign.
import type { ScriptTemplateUnlock, Transaction } from '@bsv/sdk'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { fromHex, joinBytes, toHex } from '#common/bytes.ts'
import { hash256 } from '#common/hashes.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { addressOf } from '../keys/address.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { payTo, spendLock } from '../on-chain.testing.ts'
import { OP } from '../scripts/opcodes.ts'
import { inputPreimage, SCOPE, signPreimage, unlockingScript } from '../scripts/sign-input.ts'
import { writeScript } from '../scripts/write.ts'
import { transferBefore } from '../tokens/write-token.ts'
import { partyLockHex, partyPresig } from './party-lock.ts'
import { escrowSignFor, seatSignFor } from './signers.ts'

let network: Network
beforeAll(async () => {
  network = await openNetwork()
})
afterAll(() => network.close())

const walletOf = (n: number) => ({ identityRootKey: () => new Uint8Array(32).fill(n) })
type Party = ReturnType<typeof walletOf>
type Sign = (party: Party, hash: number[]) => { sig: string; key: string }

const [first, second, third, stranger] = [1, 2, 3, 4].map(walletOf) as [Party, Party, Party, Party]
const people = [first, second, third]

/** Each wallet signs for its own seat, and a stranger for seat 0. */
const asSeat: Sign = (party, hash) => {
  const { sig, seatPub } = seatSignFor(party, { hash, seat: Math.max(0, people.indexOf(party)) })
  return { sig, key: seatPub }
}
const inEscrow: Sign = (party, hash) => {
  const { sig, escrowPub } = escrowSignFor(party, { hash, keyID: 'order:12345678' })
  return { sig, key: escrowPub }
}

/** A lock that any two of the three people open together. */
const lockOf = (sign: Sign): string => {
  const keys = people.map((party) => fromHex(sign(party, Array<number>(32).fill(0)).key))
  return toHex(writeScript(OP.ONE + 1, ...keys, OP.ONE + 2, OP.CHECKMULTISIG))
}

const signedBy = (sign: Sign, lock: string, signers: readonly Party[]): ScriptTemplateUnlock => ({
  estimateLength: async () => 150,
  sign: async (transaction: Transaction, inputIndex: number) => {
    const spent = { satoshis: 1, subscript: fromHex(lock) }
    const hash = [...hash256(inputPreimage(transaction, inputIndex, spent, SCOPE.ALL))]
    const scope = Uint8Array.of(SCOPE.ALL)
    return unlockingScript(OP.FALSE, ...signers.map((party) => joinBytes(fromHex(sign(party, hash).sig), scope)))
  },
})

const pot = lockOf(asSeat)
const coinsInPot = transferBefore(pot, `${'ab'.repeat(32)}_0`, '5')
const escrow = lockOf(inEscrow)

test.each<[string, string, Sign, Party[], string]>([
  ['a pot opens for two seats', pot, asSeat, [first, third], 'taken'],
  ['coins in a pot open for two seats', coinsInPot, asSeat, [second, third], 'taken'],
  ['a pot stays shut for one seat alone', pot, asSeat, [first, first], 'script'],
  ['coins in a pot stay shut for a seat and a stranger', coinsInPot, asSeat, [first, stranger], 'script'],
  ['an escrow opens for both sides', escrow, inEscrow, [first, second], 'taken'],
  ['an escrow opens for one side and the arbiter', escrow, inEscrow, [second, third], 'taken'],
  ['an escrow stays shut for one side and a stranger', escrow, inEscrow, [second, stranger], 'script'],
  ['an escrow stays shut for keys of another use', escrow, asSeat, [first, second], 'script'],
])('%s', async (_, lock, sign, signers, outcome) => {
  const home = addressOf(publicKeyOf(first.identityRootKey()))
  expect(await spendLock(network, lock, signedBy(sign, lock, signers), [payTo(home, 1)])).toBe(outcome)
})

test.each([
  ['the house', second, 'taken'],
  ['a stranger', stranger, 'script'],
])('a deed moves by what its holder signed before and a signature of %s: $2', async (_, other, outcome) => {
  const lock = partyLockHex(
    ...(people.map((one) => toHex(publicKeyOf(one.identityRootKey()))) as [string, string, string]),
  )
  const spent = { satoshis: 1, subscript: fromHex(lock) }
  const unlock: ScriptTemplateUnlock = {
    estimateLength: async () => 150,
    sign: async (transaction: Transaction, inputIndex: number) => {
      const { sourceTransaction, sourceOutputIndex = 0 } = transaction.inputs[inputIndex] ?? {}
      const before = partyPresig(sourceTransaction?.id('hex') ?? '', sourceOutputIndex, lock, first.identityRootKey())
      const now = signPreimage(
        other.identityRootKey(),
        inputPreimage(transaction, inputIndex, spent, SCOPE.ALL),
        SCOPE.ALL,
      )
      return unlockingScript(OP.FALSE, fromHex(before), now)
    },
  }
  const home = addressOf(publicKeyOf(second.identityRootKey()))
  expect(await spendLock(network, lock, unlock, [payTo(home, 1)])).toBe(outcome)
})
