/*
 * Tests provenance packages and payment ancestry against a small chain held in memory. `Chain`
 * makes transactions, serves them and their proofs as the `ProofChain` that `buildProvenance` and
 * `proveAncestry` read, and offers a tracker whose headers match those proofs. `history` and
 * `unminedRow` fill such a chain, and `claim` packs chosen transactions into a package that may be
 * false, for `verifyProvenance` to judge. A transaction's place in the chain is also its block
 * height, so proofs and headers agree as long as transactions are only appended.
 */
import { Beef, LockingScript, MerklePath, Transaction, UnlockingScript } from '@bsv/sdk'
import { expect, test, vi } from 'vitest'
import { toBase64, toHex, utf8 } from '#common/bytes.ts'
import { inscriptionScript } from '../scripts/inscriptions/write.ts'
import { buildProvenance, type ProvenancePackage } from './build.ts'
import { headerChainTracker } from './header-chain-tracker.ts'
import { ordinalInput } from './ordinal-input.ts'
import { proofOf, proveAncestry } from './prove-ancestry.ts'
import { verifyProvenance } from './verify.ts'

const OWNER = '1BgGZ9tcN4rm9KBzDn7KprQz87SZ26SAMH'
const inscription = LockingScript.fromHex(toHex(inscriptionScript(OWNER, 'text/plain', utf8('one of one'))))
/**
 * Hex 51 is OP_1, which leaves true on the stack, so such an output needs no signature.
 */
const plain = LockingScript.fromHex('51')

/** Transactions, each mined in a block of its own unless it is in `waiting`. */
class Chain {
  /**
   * The index of a transaction is the height of its block, both in `proof` and in `tracker`.
   * Taking one out or reordering them would break proofs that were already handed out.
   */
  readonly txs: Transaction[] = []
  /**
   * Ids for which `bump` answers null. It is looked up on each call, so a test can add an id later
   * to make a transaction count as unmined.
   */
  readonly waiting = new Set<string>()

  add(spends: [Transaction, number][], outputs: number[], script = plain): Transaction {
    // The index goes in as the lock time. Without it, transactions with the same inputs and
    // outputs would share one txid, such as the many `add([], [1])` below, and lookups by txid
    // would mix them up.
    const tx = new Transaction(1, [], [], this.txs.length)
    for (const [source, sourceOutputIndex] of spends)
      tx.addInput({ sourceTXID: source.id('hex'), sourceOutputIndex, unlockingScript: new UnlockingScript([]) })
    // The given script goes on the first output; the others stay plain.
    for (const [i, satoshis] of outputs.entries()) tx.addOutput({ satoshis, lockingScript: i === 0 ? script : plain })
    this.txs.push(tx)
    return tx
  }

  /**
   * Wrapped in `vi.fn` so that tests can count the requests or replace the answers.
   */
  rawTx = vi.fn(async (txid: string) => this.txs.find((tx) => tx.id('hex') === txid)?.toHex() ?? '')
  bump = vi.fn(async (txid: string) => (this.waiting.has(txid) ? null : this.proof(txid).toHex()))
  /**
   * The block holds this one transaction, so its merkle root is the txid itself and the path needs
   * a single leaf.
   */
  proof = (txid: string) =>
    new MerklePath(
      this.txs.findIndex((tx) => tx.id('hex') === txid),
      [[{ offset: 0, hash: txid, txid: true }]],
    )

  /**
   * A header of 36 zero bytes, the 32 bytes of the root and 12 zero bytes, 80 in all. The id is
   * reversed because a header stores the root the other way round from a txid. A height with no
   * transaction gives a header that is too short, which the tracker rejects.
   */
  tracker = headerChainTracker(
    async (height) =>
      `${'00'.repeat(36)}${toHex(Uint8Array.from(this.txs[height]?.id() ?? []).reverse())}${'00'.repeat(12)}`,
    async () => this.txs.length,
  )
}

/** An ordinal that was inscribed and passed on twice. */
function history() {
  const chain = new Chain()
  const coins = chain.add([], [1000, 500, 500])
  // Its satoshi comes out of a coin of 1000, not out of an input of 1 satoshi, so the ordinal's
  // history begins here.
  const inscribed = chain.add([[coins, 0]], [1, 900], inscription)
  // Output 0 gets the ordinal. Output 1 also holds 1 satoshi, but that one comes out of the coin
  // of 500, which makes it a decoy for the tests below.
  const first = chain.add(
    [
      [inscribed, 0],
      [coins, 1],
    ],
    [1, 1, 400],
  )
  // The ordinal travels behind a coin: 500 satoshis lie before output 1, and input 0 uses up
  // exactly those, so input 1 is the carrier.
  const second = chain.add(
    [
      [coins, 2],
      [first, 0],
    ],
    [500, 1],
  )
  return { chain, coins, inscribed, first, second }
}
const outpoint = (tx: Transaction, vout = 0) => `${tx.id('hex')}_${vout}`

test('an ordinal is traced back to its inscription, and a package proves that to others', async () => {
  const { chain, inscribed, first, second } = history()
  const tip = outpoint(second, 1)
  // The outpoint is given with a dot, but the path has to come back with an underscore.
  const proof = await buildProvenance(tip.replace('_', '.'), chain)
  expect(proof.path).toEqual([tip, outpoint(first), outpoint(inscribed)])
  const wanted = { ok: true, origin: outpoint(inscribed), hops: 2 }
  // A package has to survive being sent as JSON, so it may hold nothing but plain data.
  const travelled: unknown = JSON.parse(JSON.stringify(proof))
  expect(await verifyProvenance(tip, travelled, { chainTracker: chain.tracker })).toEqual(wanted)
  expect(await verifyProvenance(tip, travelled)).toEqual(wanted)
  // The path has three outputs. With `maxHops` 1 the loop takes two of them and then gives up.
  await expect(buildProvenance(tip, chain, { maxHops: 1 })).rejects.toThrow('longer than 1 transfers')
  // A new walk asks for the proofs again, as what was read is kept for one call only.
  chain.waiting.add(first.id('hex'))
  await expect(buildProvenance(tip, chain)).rejects.toThrow('is not mined yet')
  // Output 0 holds 500 satoshis. That is checked before the inputs are followed, so the unmined
  // `first` is not reached and the reason differs from the one above.
  await expect(buildProvenance(outpoint(second), chain)).rejects.toThrow('is not a 1-satoshi output')
})

/** A package that claims a path over these transactions. All are mined, except those in `unmined`. */
function claim(chain: Chain, path: string[], txs = chain.txs, unmined: Transaction[] = []): ProvenancePackage {
  const beef = new Beef()
  for (const tx of txs) {
    // A copy, so that the proof isn't attached to the chain's own transaction, which other claims
    // use without one.
    const copy = Transaction.fromHex(tx.toHex())
    if (!unmined.includes(tx)) copy.merklePath = chain.proof(tx.id('hex'))
    beef.mergeTransaction(copy)
  }
  // Tip and origin follow from the ends of the path. Cases that need them to disagree override
  // them afterwards.
  const tip = path[0] ?? ''
  const origin = path.at(-1) ?? ''
  return { v: 2, tip, origin, path, beefB64: toBase64(beef.toUint8Array()) }
}

test('a made-up package proves nothing', async () => {
  const { chain, coins, inscribed, first, second } = history()
  const origin = outpoint(inscribed)
  const one = outpoint(first)
  const other = outpoint(first, 1)
  const tip = outpoint(second, 1)
  // A piece that is inscribed again after it was passed on. A package could use this to hide where the piece really
  // began.
  const again = chain.add([[first, 0]], [1], inscription)
  // Spends the same output as `second` and `again`. The chain in memory doesn't check for double
  // spends. This one is packed without a proof, so the claim fails although the path itself is
  // right.
  const stolen = chain.add([[first, 0]], [1])
  // The default for `claim` is the whole chain, including `again` and `stolen`, so they have to be
  // added before this table is built. `other` is the decoy: its satoshi came from the coin of 500.
  // `again` carries an inscription, but its satoshi came from an input of 1 satoshi, so it can't
  // be an origin; without `first` in the package, the amount of that input isn't known and the
  // claim fails for that reason instead.
  const cases: [reason: string, asked: string, claimed: unknown][] = [
    ['not a version 2 remittance', tip, { v: 1 }],
    ['an outpoint in the remittance is malformed', tip, claim(chain, [tip, 'x'])],
    ['the package does not parse', tip, { ...claim(chain, [tip, one, origin]), beefB64: 'AAAA' }],
    ['the package is not about this ordinal', one, claim(chain, [tip, one, origin])],
    ['the path does not end at the origin', tip, { ...claim(chain, [tip, one, origin]), origin: one }],
    ['is missing from the package', tip, claim(chain, [tip, one, origin], [second, first, coins])],
    ['is not a 1-satoshi output', outpoint(second), claim(chain, [outpoint(second), origin])],
    ['are outputs of one transaction', other, claim(chain, [other, one, origin])],
    ['did not receive the satoshi from', other, claim(chain, [other, origin])],
    ['received its satoshi from somewhere other', tip, claim(chain, [tip, origin])],
    ['carries no inscription', one, claim(chain, [one])],
    ['continues an earlier chain', outpoint(again), claim(chain, [outpoint(again)])],
    ['needs is missing from the package', outpoint(again), claim(chain, [outpoint(again)], [again])],
    ['is not proven to be mined', outpoint(stolen), claim(chain, [outpoint(stolen), one, origin], chain.txs, [stolen])],
  ]
  for (const [reason, asked, claimed] of cases)
    expect(await verifyProvenance(asked, claimed)).toEqual({ ok: false, reason: expect.stringContaining(reason) })
})

test('a package is refused if its merkle proofs do not match the chain, even if they mark no transaction', async () => {
  const { chain, inscribed } = history()
  const origin = outpoint(inscribed)
  const beef = new Beef()
  const copy = Transaction.fromHex(inscribed.toHex())
  // The transaction really is at height 1. At height 3 the header holds the id of `second`, so
  // this root can't match. The leaf also lacks the `txid` mark.
  copy.merklePath = new MerklePath(3, [[{ offset: 0, hash: inscribed.id('hex') }]])
  beef.mergeTransaction(copy)
  // Takes the marks off after the merge, in case merging set them. This has to come before `coins`
  // is merged, whose proof stays intact.
  for (const { path } of beef.bumps) for (const leaf of path[0] ?? []) delete leaf.txid
  // The inscription spends this transaction, so it has to be in the package for the amount of that
  // input to be known.
  const coins = Transaction.fromHex(chain.txs[0]?.toHex() ?? '')
  coins.merklePath = chain.proof(coins.id('hex'))
  beef.mergeTransaction(coins)
  const forged = { v: 2, tip: origin, origin, path: [origin], beefB64: toBase64(beef.toUint8Array()) }
  expect(await verifyProvenance(origin, forged, { chainTracker: chain.tracker })).toEqual({
    ok: false,
    reason: 'the merkle proofs do not match the chain',
  })
  // Answers with an empty header, so the tracker throws. The verifier has to turn that into a
  // reason rather than throw as well.
  const silent = headerChainTracker(
    async () => '',
    async () => 0,
  )
  // Either proof may be checked first, at height 0 or 3, so the pattern takes any digit.
  expect(await verifyProvenance(origin, forged, { chainTracker: silent })).toEqual({
    ok: false,
    reason: expect.stringMatching(/^the chain could not be checked: no 80-byte header for height \d$/),
  })
})

// The columns are the satoshis of the inputs, those of the outputs, the output asked about and the
// expected input. In the third case 4 + 6 = 10 satoshis lie before output 2; input 0 uses up
// exactly 10, so input 1 is the one. In the last case the single input is used up before output 1,
// so nothing is left to carry.
test.each([
  ['lines up with a 1-satoshi input', [1, 10], [1, 10], 0, 0],
  ['comes out of a larger coin', [1, 10], [1, 10], 1, null],
  ['is carried behind others', [10, 1], [4, 6, 1], 2, 1],
  ['needs an unknown amount', [undefined, 1], [1], 0, 'missing'],
  ['lies behind all inputs', [1], [1, 1], 1, null],
])(
  'the input that an ordinal came from is found, if there is one, for an output that %s',
  (_, inputs, outputs, vout, from) => {
    const chain = new Chain()
    // The inputs need a real source, since an all-zero txid would count as a coinbase. Its amount
    // doesn't matter: the amounts come from the table, through the callback.
    const source = chain.add([], [1])
    const tx = chain.add(
      inputs.map((): [Transaction, number] => [source, 0]),
      outputs,
    )
    expect(ordinalInput(tx, vout, (i) => inputs[i])).toBe(from)
  },
)

/** A payment that comes after `length` unmined ones in a row. */
function unminedRow(length: number) {
  const chain = new Chain()
  let tx = chain.add([], [1])
  // Runs `length` + 1 times, because the last transaction is the payment itself. The one before
  // the loop stays mined.
  for (let i = 0; i <= length; i++) {
    tx = chain.add([[tx, 0]], [1])
    chain.waiting.add(tx.id('hex'))
  }
  return { chain, tx }
}

test('a payment is handed on with its parents, back to mined ones', async () => {
  const { chain, tx } = unminedRow(40)
  await proveAncestry(tx, chain)
  const beef = Beef.fromBinary(tx.toBEEF())
  // One mined transaction, 40 unmined ones and the payment.
  expect(beef.txs).toHaveLength(42)
  expect(await beef.verify(chain.tracker)).toBe(true)

  const longer = unminedRow(41)
  // The mined ancestor of the first row is attached at depth 40, the last one allowed. One more
  // unmined transaction would need depth 41.
  await expect(proveAncestry(longer.tx, longer.chain)).rejects.toThrow('more than 40 unmined transactions in a row')
  const wide = unminedRow(5)
  await expect(proveAncestry(wide.tx, wide.chain, { maxTransactions: 3 })).rejects.toThrow('more than 3 unmined')
})

test('the ancestors of a payment are asked about eight at a time', async () => {
  const chain = new Chain()
  // Four unmined parents, each spending four mined coins of its own: 4 + 16 = 20 transactions to
  // read.
  const parents = [0, 1, 2, 3].map(() => {
    const coins = [0, 1, 2, 3].map((): [Transaction, number] => [chain.add([], [1]), 0])
    return chain.add(coins, [1])
  })
  for (const parent of parents) chain.waiting.add(parent.id('hex'))
  const asked = { now: 0, most: 0 }
  const slowly =
    <Answer>(ask: (txid: string) => Promise<Answer>) =>
    async (txid: string) => {
      // Counts a request from here until its wait is over. The wait lets the others start, so
      // overlapping requests show in `most`.
      asked.most = Math.max(asked.most, ++asked.now)
      await new Promise((done) => setTimeout(done))
      asked.now--
      return ask(txid)
    }
  const tx = chain.add(
    parents.map((parent) => [parent, 0]),
    [1],
  )
  await proveAncestry(tx, { rawTx: slowly(chain.rawTx), bump: slowly(chain.bump) })
  expect(chain.rawTx).toHaveBeenCalledTimes(20)
  // The four parents alone could not reach the limit; the 16 coins behind them do, because the
  // limit covers the whole level and not each parent.
  expect(asked.most).toBe(8)
})

test('if the parents of a payment are mined, no older transactions are asked about', async () => {
  const { chain, second } = history()
  await proveAncestry(second, chain)
  // One request for each of the two inputs. `inscribed`, behind `first`, is left alone.
  expect(chain.bump).toHaveBeenCalledTimes(2)
  chain.bump.mockResolvedValue(chain.proof(second.id('hex')).toHex())
  // A fresh copy without attached sources. `second` now carries its parents with their proofs, so
  // nothing would be asked about again.
  const again = Transaction.fromHex(second.toHex())
  await expect(proveAncestry(again, chain)).rejects.toThrow('is not for it')
  // The id of a fetched transaction is compared before its proof is requested, so this error comes
  // ahead of the one about the wrong proof.
  chain.rawTx.mockResolvedValue(second.toHex())
  await expect(proveAncestry(Transaction.fromHex(second.toHex()), chain)).rejects.toThrow('gave another transaction')
})

test('a proof that is as long as a whole block is not read', () => {
  // 200 hashes of 64 digits make at least 12,800, above the limit of 10,000. The hash at offset 0
  // is the txid asked about, so nothing but the length speaks against this proof.
  const leaves = Array.from({ length: 200 }, (_, offset) => ({
    offset,
    hash: offset.toString(16).padStart(64, '0'),
    txid: true,
  }))
  expect(() => proofOf('0'.repeat(64), new MerklePath(1, [leaves]).toHex())).toThrow('that is not a proof')
})

test('a payment with its ancestry has the published form', async () => {
  // The example of BRC-62: a mined transaction, its proof, and the payment that spends it.
  const bump =
    'fe636d0c0007021400fe507c0c7aa754cef1f7889d5fd395cf1f785dd7de98eed895dbedfe4e5bc70d1502ac4e164f5bc16746bb0868404292ac8318bbac3800e4aad13a014da427adce3e010b00bc4ff395efd11719b277694cface5aa50d085a0bb81f613f70313acd28cf4557010400574b2d9142b8d28b61d88e3b2c3f44d858411356b49a28a4643b6d1a6a092a5201030051a05fc84d531b5d250c23f4f886f6812f9fe3f402d61607f977b4ecd2701c19010000fd781529d58fc2523cf396a7f25440b409857e7e221766c57214b1d38c7b481f01010062f542f45ea3660f86c013ced80534cb5fd4c19d66c56e7e8c5d4bf2d40acc5e010100b121e91836fd7cd5102b654e9f72f3cf6fdbfd0b161c53a9c54b12c841126331'
  const mined =
    '0100000001cd4e4cac3c7b56920d1e7655e7e260d31f29d9a388d04910f1bbd72304a79029010000006b483045022100e75279a205a547c445719420aa3138bf14743e3f42618e5f86a19bde14bb95f7022064777d34776b05d816daf1699493fcdf2ef5a5ab1ad710d9c97bfb5b8f7cef3641210263e2dee22b1ddc5e11f6fab8bcd2378bdd19580d640501ea956ec0e786f93e76ffffffff013e660000000000001976a9146bfd5c7fbe21529d45803dbcf0c87dd3c71efbc288ac00000000'
  const payment =
    '0100000001ac4e164f5bc16746bb0868404292ac8318bbac3800e4aad13a014da427adce3e000000006a47304402203a61a2e931612b4bda08d541cfb980885173b8dcf64a3471238ae7abcd368d6402204cbf24f04b9aa2256d8901f0ed97866603d2be8324c2bfb7a37bf8fc90edd5b441210263e2dee22b1ddc5e11f6fab8bcd2378bdd19580d640501ea956ec0e786f93e76ffffffff013c660000000000001976a9146bfd5c7fbe21529d45803dbcf0c87dd3c71efbc288ac00000000'
  const tx = Transaction.fromHex(payment)
  // Both answers ignore the txid. That works because `proveAncestry` checks that the transaction
  // and the proof belong to the input.
  await proveAncestry(tx, { rawTx: async () => mined, bump: async () => bump })
  // The mined parent has to stand before the payment that spends it, and the payment itself ends
  // without a proof.
  expect(tx.toHexBEEF()).toBe(`0100beef01${bump}02${mined}0100${payment}00`)
})
