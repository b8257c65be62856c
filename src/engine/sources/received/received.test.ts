/*
 * Tests how payments and derived keys handed to the wallet become coins and remembered keys, and
 * what is refused. The tests build raw transactions or set the coins with `hold`, then look at the
 * wallet's coins, keys and backup texts. Several of them rely on `rememberDerivedKey` adding the
 * new key at the end of `source.keys`.
 */
import { LockingScript, Transaction } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { spendable } from '#chain/payments/spendable.ts'
import { inscriptionScriptHex } from '#chain/scripts/inscriptions/write.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import { coin, hold, phraseWallet } from '../../holdings.testing.ts'
import { DEPOSIT_PATHS, DERIVED_KEYS_MAX } from '../../limits.ts'

/**
 * Raw hex of a transaction without inputs and with one output, so index 0 is the only one that
 * exists.
 */
const paying = (lockingScript: string, satoshis: number) =>
  new Transaction(1, [], [{ satoshis, lockingScript: LockingScript.fromHex(lockingScript) }]).toHex()

test('an inscription that a page hands in is never spent as money, however many satoshis it holds', async () => {
  const { wallet } = await phraseWallet()
  const { address } = await wallet.receiveAddress()
  const plain = paying(toHex(p2pkhScript(address)), 5_000)
  const inscribed = paying(inscriptionScriptHex(address, 'text/plain', utf8('hi')), 6_000)
  expect(await wallet.registerOutputIfOurs(plain, 0)).toEqual({ address, satoshis: 5_000 })
  // The second call finds the coin listed and adds nothing, yet gives the same answer.
  expect(await wallet.registerOutputIfOurs(plain, 0)).toEqual({ address, satoshis: 5_000 })
  expect(await wallet.registerOutputIfOurs(inscribed, 0)).toEqual({ address, satoshis: 6_000 })
  // Neither may be listed: the first script is not locked to a key of the wallet, and the second
  // asks for output 1 of a transaction that has only output 0.
  for (const [script, vout] of [
    ['006a0568656c6c6f', 0],
    [toHex(p2pkhScript(address)), 1],
  ] as const)
    expect(await wallet.registerOutputIfOurs(paying(script, 1_000), vout)).toBeNull()
  // Three accepted calls leave two coins, as the repeated one was not added again.
  expect(wallet.utxos.map(({ satoshis }) => satoshis)).toEqual([5_000, 6_000])
  expect(spendable(wallet.utxos, wallet.protectedSet).map(({ satoshis }) => satoshis)).toEqual([5_000])
})

// Each row replaces one part of a payment that is otherwise well formed. The `02ff…` key has the
// right length and prefix, so it passes the pattern and fails only in `isPublicKey`. The empty row
// changes nothing: its output pays the receive address, not the derived one.
test.each([
  [{ senderIdentityKey: `02${'ff'.repeat(32)}` }, 'The sender identity key is not a compressed public key.'],
  [{ outputIndex: 1 }, 'Output 1 does not exist in that transaction.'],
  [{}, 'That output is not locked to the key those derivation values produce.'],
])('a payment with %o is refused, and nothing is kept of it', async (part, reason) => {
  const { wallet } = await phraseWallet()
  const { address } = await wallet.receiveAddress()
  const rawTx = paying(toHex(p2pkhScript(address)), 5_000)
  const payment = { rawTx, outputIndex: 0, derivationPrefix: 'a', derivationSuffix: 'b' }
  const senderIdentityKey = toHex(publicKeyOf(new Uint8Array(32).fill(7)))
  // Counted before the call, to show that a refusal does not leave the derived key behind.
  const keys = wallet.allAddresses().length
  await expect(wallet.internalizePayment({ ...payment, senderIdentityKey, ...part })).rejects.toThrow(reason)
  expect([wallet.utxos, wallet.allAddresses().length]).toEqual([[], keys])
})

test('users with money at a derived key are told that the words alone may not bring it back', async () => {
  const { wallet, id } = await phraseWallet()
  // A function, because both answers must be read again after each `hold`.
  const says = () => [
    wallet.state().balances[0]?.needsFile,
    wallet.backupWords('all').includes('Keep its backup file, too.'),
  ]
  wallet.rememberDerivedKey([0, 'some page'], 'key', 'anyone')
  // Read after the key was remembered, since `rememberDerivedKey` puts a new array in
  // `source.keys`.
  const keys = wallet.sources[0]?.keys ?? []
  const deposit = keys.find(({ path }) => DEPOSIT_PATHS.has(path))
  hold(wallet, { utxos: [coin(1, { address: deposit?.address ?? '', sourceId: id })] })
  // The derived key exists by now but holds no coin, so knowing it is not enough for the warning.
  expect(says()).toEqual([undefined, false])
  hold(wallet, { utxos: [coin(1, { address: keys.at(-1)?.address ?? '', sourceId: id })] })
  expect(says()).toEqual([true, true])
})

test('a page that derives thousands of keys does not push out a key that holds money', async () => {
  const { wallet, id } = await phraseWallet()
  const [source] = wallet.sources
  if (!source) throw new Error('no wallet')
  const remember = (n: number) => wallet.rememberDerivedKey([0, 'some page'], String(n), 'anyone')
  // The repeated key ID gives the same path, which is already known, hence false.
  expect([remember(0), remember(0), remember(1)]).toEqual([true, false, true])
  const [paid, unpaid] = source.keys.slice(-2)
  if (!paid || !unpaid) throw new Error('no keys')
  hold(wallet, { utxos: [coin(1, { address: paid.address, sourceId: id })] })

  // Fills the list exactly to `DERIVED_KEYS_MAX`, counting the deposit keys and the two from
  // above. The copies keep the `brc42` template of `unpaid`, without which they would not count
  // towards the limit.
  const filler = Array.from({ length: DERIVED_KEYS_MAX - DEPOSIT_PATHS.size - 2 }, (_, n) => ({
    ...unpaid,
    address: `filler ${n}`,
    path: `filler ${n}`,
  }))
  source.keys = [...source.keys, ...filler]
  // The search for a key to drop skips the deposit paths and the paid key, so `unpaid` is the
  // first that can go.
  expect(remember(2)).toBe(true)
  const paths = new Set(source.keys.map(({ path }) => path))
  expect([...DEPOSIT_PATHS, paid.path].every((path) => paths.has(path))).toBe(true)
  expect(paths.has(unpaid.path)).toBe(false)

  // With a coin at every address no key can be dropped, so the new one is turned away.
  hold(wallet, { utxos: source.keys.map(({ address }, n) => coin(n, { address })) })
  expect(remember(3)).toBe(false)
})
