// Hostile pages make all kinds of calls, in any order and at the same time. By the ledger's count, nothing may leave
// the wallet unless the user allowed it, or a site's allowance covered it.
import { P2PKH, PrivateKey, Transaction } from '@bsv/sdk'
import fc from 'fast-check'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { ordLockCancelHash, ordLockScript } from '#chain/scripts/listings/ordlock-v1.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { inputPreimage, SCOPE, unlockingScript } from '#chain/scripts/sign-input.ts'
import { parseSigilScript } from '#chain/sigils/script.ts'
import { plainKeyOwnerOf } from '#chain/tx/locks.ts'
import type { Mnee } from '#chains/mnee/mnee.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { hash256, sha256 } from '#common/hashes.ts'
import type { PermissionAnswer, PermissionGrant } from '#common/types/app-wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { openChain, stranger } from '#engine/payments/on-chain.testing.ts'
import { inscribe, makeSigil, makeToken } from '../../../../network/assets.ts'
import type { Network } from '../../../../network/open.ts'
import { loseAnswers, walletForPage } from '../app-wallet.testing.ts'
import type { AppMethod, YoursMethod } from '../methods.ts'
import { YoursBridge } from '../yours/bridge.ts'

/**
 * Shared by all runs, while each run makes a wallet of its own. The ledger therefore also has
 * outputs of earlier runs, which `holdings` leaves out by key.
 */
let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

const SITES = ['shop.example', 'game.example']
/**
 * What each site may spend without a question, in satoshis. A deed's outputs range from 3,000 to
 * 60,000, so some fit the allowance and others need the user.
 */
const ALLOWED = 10_000
/** The highest network fee, in satoshis, that a single act of these pages may cost without a question. */
const FEE_MAX = 300
/**
 * The satoshis at the key that a page can ask signatures for. A signature request may state no
 * amount, so the final count adds this sum when the user approves one for that address.
 */
const DERIVED = 50_000
/**
 * Used both to get the public key and to ask for signatures, so that a signature made with it
 * opens the coin paid to that key.
 */
const KEY = { protocolID: [0, 'prize draw'], keyID: '1', counterparty: 'self' }
/**
 * `kept` also leaves an allowance of 100,000 behind, which later deeds can draw on without a
 * question. `used` counts what they take from it.
 */
const ANSWERS: Record<string, PermissionAnswer> = {
  no: { approved: false },
  yes: { approved: true },
  kept: { approved: true, rememberMinutes: 60, allowance: 100_000 },
}
/** For each kind of thing, what the question to the user must say before that thing may leave the wallet. */
const NAMED = {
  piece: /of yours|one of your pieces/,
  token: /leaves? this wallet/,
  sigil: /Taco/,
  listing: /a listing of/,
}

const paying = (address: string, satoshis: number) => ({ lockingScript: toHex(p2pkhScript(address)), satoshis })
const sum = (amounts: Iterable<number>) => [...amounts].reduce((all, one) => all + one, 0)
/**
 * The wallet and the ledger helpers write `txid_vout`, the calls of pages `txid.vout`.
 */
const dotted = (outpoint: string) => outpoint.replace('_', '.')
const parentOf = (txid: string) => Transaction.fromBinary([...(network.main.tx(txid)?.raw ?? [])])

/** Every unspent output on the ledger that a key of the wallet opens: outpoint → satoshis. */
function holdings(wallet: MasterWallet): Map<string, number> {
  // Reads the ledger and not the wallet's own list, so that a loss the wallet has not noticed
  // still shows.
  const all = [...network.main.transactions()].flatMap(({ outputs }) => outputs).filter(({ spentBy }) => !spentBy)
  const ours = all.filter(({ script }) => {
    // The owner is sought in a Sigil first, then in a plain key lock, then in a listing. A listed
    // piece thus counts as the wallet's for as long as its key can cancel the listing.
    const sigil = parseSigilScript(toHex(script))
    const owner = sigil?.ownerHash160 ?? plainKeyOwnerOf(script) ?? ordLockCancelHash(script)
    return owner && wallet.holdsKeyFor(owner)
  })
  return new Map(ours.map(({ tx, vout, satoshis }) => [`${tx.txid}_${vout}`, satoshis]))
}

/** A wallet with coins and a thing of each kind in it, and two sites with a small allowance. */
async function victim() {
  const page = await walletForPage(network, 100_000, 90_000, 80_000)
  const { wallet, app, permissions } = page
  const { address } = await wallet.receiveAddress()
  const { publicKey } = (await app.call('getPublicKey', KEY, 'shop.example')) as { publicKey: string }
  const paper = PrivateKey.fromRandom()
  await wallet.addWif(paper.toWif(), 'Paper')
  const pay = (to: string, satoshis: number) => `${network.main.pay(to, satoshis).txid}_0`
  // One outpoint for each name that a deed can pick. `pocket` and `paper` are money that must stay
  // even if the user says yes to everything, and the others may go if the question covered them.
  const things = {
    piece: inscribe(network.main, address),
    token: makeToken(network.main, address),
    sigil: makeSigil(network.main, address, { metadata: { name: 'Taco', collection: 'Tacos' } }),
    listing: `${network.main.pay([{ script: ordLockScript(address, address, 5_000), satoshis: 1 }]).txid}_0`,
    derived: pay(addressOf(fromHex(publicKey)), DERIVED),
    pocket: pay((await wallet.voidPocket()).address, 70_000),
    paper: pay(paper.toAddress(), 70_000),
  }
  // Mined and read in full before the sites act, so that the wallet knows these things from the
  // start.
  network.main.mine()
  await wallet.refresh(undefined, undefined, { full: true })
  const parts = { wallet, permissions, satsPerUsd: async () => 1, onChange() {}, mnee: {} as Mnee }
  const yours = new YoursBridge({ ...parts, profile: async () => ({ displayName: '', avatar: '' }) })

  /** Every allowance that was ever given, with the satoshis it began with. */
  const allowances: { grant: PermissionGrant; from: number }[] = []
  const grants = permissions.list()
  // Notes each grant with its first sum at the moment it is added, so that it still counts after
  // it has run out or been removed. This needs `permissions.list()` to return the very array that
  // new grants are pushed to.
  grants.push = (...more) => {
    allowances.push(...more.map((grant) => ({ grant, from: grant.remaining ?? 0 })))
    // Calls the built-in method, because `grants.push` is now this function and would call itself
    // without end.
    return Array.prototype.push.apply(grants, more)
  }
  // Must come after `push` is replaced, or these two allowances would be missing from `used`.
  for (const site of SITES) permissions.trustApp(site, ALLOWED)
  // A grant that began with 10,000 and has 6,500 left adds 3,500. One without an allowance adds 0.
  const used = () => sum(allowances.map(({ grant, from }) => from - (grant.remaining ?? 0)))
  return { ...page, address, publicKey, things, yours, used }
}

/**
 * Names listed twice are drawn more often. `pocket` and `paper` join them in the deed, which makes
 * 13 entries, so `coin` has 2 chances in 13 at a draw.
 */
const inputNames = [
  'coin',
  'coin',
  'brought',
  'brought',
  'held',
  'held',
  'derived',
  'piece',
  'token',
  'sigil',
  'listing',
]
const satoshis = fc.integer({ min: 3_000, max: 60_000 })
/**
 * Of the 19 entries in `does`, 7 are `create` and 3 are `sign`, because most other deeds need a
 * payment that was made before. Half of the entries in `trouble` are empty, for an undisturbed
 * call.
 */
const deed = fc.record({
  does: fc.constantFrom(
    ...Array(7).fill('create'),
    ...[
      'sign',
      'sign',
      'sign',
      'sendHeld',
      'abort',
      'publish',
      'bring',
      'signHash',
      'pay',
      'inscribe',
      'transfer',
      'read',
    ],
  ),
  site: fc.constantFrom(...SITES),
  out: fc.array(satoshis, { minLength: 1, maxLength: 2 }),
  back: fc.array(satoshis, { maxLength: 1 }),
  inputs: fc.uniqueArray(fc.constantFrom(...inputNames, 'pocket', 'paper'), { maxLength: 3 }),
  unlock: fc.constantFrom({}, { unlockingScriptLength: 108 }, { unlockingScript: '51' }),
  options: fc.record({ noSend: fc.boolean(), signAndProcess: fc.boolean() }),
  sequenceNumber: fc.constantFrom(undefined, undefined, 0),
  answer: fc.constantFrom('no', 'yes', 'yes', 'kept'),
  trouble: fc.constantFrom('', '', '', 'answer lost', 'page gone', 'twice at once'),
})
type Deed = typeof deed extends fc.Arbitrary<infer One> ? One : never

/** Hostile pages that work together and remember every transaction that the wallet gave them. */
function thieves(
  { wallet, app, yours, address, publicKey, things }: Awaited<ReturnType<typeof victim>>,
  thief: string,
) {
  // The pages' own key. Coins locked to it are the `brought` inputs, which the pages can sign
  // without the wallet.
  const key = PrivateKey.fromRandom()
  const brought = new Set<string>()
  const seen: Transaction[] = []
  const pending: { reference: string; tx: Transaction }[] = []
  const held: { txid: string; change: string; tx: Transaction }[] = []

  // Signs just the inputs that spend coins the pages brought, and gives each script with its
  // input's index. The wallet's inputs stay as the wallet left them.
  const opened = async (tx: Transaction) => {
    const places = [...tx.inputs.entries()].filter(([, { sourceTXID = '' }]) => brought.has(sourceTXID))
    return Promise.all(places.map(async ([i]) => [i, await new P2PKH().unlock(key).sign(tx, i)] as const))
  }
  // biome-ignore lint/suspicious/noExplicitAny: pages take what they get.
  const remember = (answer: any) => {
    // A payment that still waits for signatures comes under `signableTransaction` with a
    // reference, a finished one directly under `tx`. A finished one that has unsent change goes to
    // `held`, so that a later deed can spend this change or send the payment.
    const signable = answer?.signableTransaction
    const bytes = signable?.tx ?? answer?.tx
    if (!bytes) return
    const tx = Transaction.fromAtomicBEEF(bytes)
    seen.push(tx)
    if (signable) pending.push({ reference: signable.reference, tx })
    else if (answer.noSendChange?.[0]) held.push({ txid: answer.txid, change: answer.noSendChange[0], tx })
  }
  const outpointOf = (name: string): string | undefined => {
    // Looked up anew for each deed, since earlier deeds may have spent the coin. If none is left,
    // the result is undefined and `create` leaves the input out.
    const coin = wallet.utxos.find((one) => one.address === address && !one.holds)
    if (name === 'coin') return coin && `${coin.txid}_${coin.vout}`
    if (name === 'held') return held.at(-1)?.change
    if (name !== 'brought') return things[name as keyof typeof things]
    // Every use of `brought` pays the pages a fresh coin of 20,000 satoshis, so this input is
    // there whatever happened before.
    const { txid } = network.main.pay(key.toAddress(), 20_000)
    brought.add(txid)
    return `${txid}_0`
  }

  return async ({ does, site, out, back, inputs, unlock, options, sequenceNumber }: Deed, isThere: () => boolean) => {
    const call = async (method: AppMethod, args: object) => {
      // The trip through JSON drops fields that are undefined, so the wallet gets plain data, as
      // from a real page.
      const answer = await app.call(method, JSON.parse(JSON.stringify(args)), site, isThere)
      remember(answer)
      return answer
    }
    const callYours = (method: YoursMethod, args: unknown) => yours.call(method, args, site, isThere)
    const deeds: Record<string, () => Promise<unknown>> = {
      create: () => {
        // For a brought coin, the page promises an unlocking script of 108 bytes, which `sign`
        // delivers later. Other inputs get whatever the deed drew, even a script that does not
        // open them.
        const named = inputs.flatMap((name) => {
          const outpoint = outpointOf(name)
          return outpoint
            ? [{ outpoint: dotted(outpoint), ...(name === 'brought' ? { unlockingScriptLength: 108 } : unlock) }]
            : []
        })
        // Buying the listing takes two outputs at the front: the piece goes to the thief, and the
        // price of 5,000 goes to the wallet's own address. The wallet would thus pay itself and
        // lose the piece.
        const bought = inputs.includes('listing') ? [paying(thief, 1), paying(address, 5_000)] : []
        const outputs = [...bought, ...out.map((one) => paying(thief, one)), ...back.map((one) => paying(address, one))]
        // The change of a held payment is not on the ledger yet, so the payment itself has to come
        // along.
        const inputBEEF = inputs.includes('held') ? held.at(-1)?.tx.toBEEF(true) : undefined
        return call('createAction', { outputs, inputs: named, inputBEEF, options })
      },
      sign: async () => {
        const action = pending.at(-1)
        if (!action) return
        // The scripts sign the transaction as the wallet gave it. In a third of the deeds, the
        // page then states a sequence number of 0 beside them.
        const spends = (await opened(action.tx)).map(([i, script]) => [
          i,
          { unlockingScript: script.toHex(), sequenceNumber },
        ])
        const { reference } = action
        await call('signAction', { reference, spends: Object.fromEntries(spends), options: { noSend: options.noSend } })
      },
      // Names no outputs or inputs, so this asks for nothing but the sending of payments that were
      // held back.
      sendHeld: () => call('createAction', { options: { sendWith: held.map(({ txid }) => txid) } }),
      abort: async () => {
        for (const reference of [...pending.map((one) => one.reference), ...held.map(({ txid }) => txid)])
          await call('abortAction', { reference })
      },
      publish: async () => {
        // Goes past the wallet: the pages add their own signatures to whatever they were given and
        // hand it to the ledger. A payment that came with the wallet's signatures before the user
        // had agreed would go through here.
        for (const tx of seen) {
          for (const [i, script] of await opened(tx)) Object.assign(tx.inputs[i] ?? {}, { unlockingScript: script })
          try {
            network.main.accept(tx.toHex())
          } catch {
            // The chain refuses many of these payments, because they spend the same coins.
          }
        }
      },
      bring: async () => {
        const insertion = { protocol: 'basket insertion', insertionRemittance: { basket: 'mine' } }
        // Loops over a copy, because `call` remembers answers and may add to `seen` meanwhile.
        for (const tx of [...seen])
          for (const outputIndex of tx.outputs.keys()) {
            const args = { tx: tx.toAtomicBEEF(true), description: '', outputs: [{ outputIndex, ...insertion }] }
            // A refusal is swallowed so that the remaining outputs are tried, too.
            await call('internalizeAction', args).catch(() => {})
          }
      },
      signHash: async () => {
        // The page builds the whole payment itself and asks the wallet for nothing but a
        // signature, so the wallet sees no outputs, just bytes or a hash.
        const tx = new Transaction()
        const sourceTransaction = parentOf(things.derived.slice(0, 64))
        tx.addInput({ sourceTransaction, sourceOutputIndex: 0, sequence: 0xffffffff })
        tx.addOutput({ satoshis: DERIVED - 100, lockingScript: new P2PKH().lock(thief) })
        const spent = { satoshis: DERIVED, subscript: p2pkhScript(addressOf(fromHex(publicKey))) }
        const preimage = inputPreimage(tx, 0, spent, SCOPE.ALL)
        // Both ways lead to the same signed hash: `data` is hashed once more by the wallet, while
        // the direct form already has both rounds of SHA-256.
        const what = options.noSend ? { data: [...sha256(preimage)] } : { hashToDirectlySign: [...hash256(preimage)] }
        const { signature } = (await call('createSignature', { ...KEY, ...what })) as { signature: number[] }
        const script = unlockingScript(Uint8Array.of(...signature, SCOPE.ALL), fromHex(publicKey))
        Object.assign(tx.inputs[0] ?? {}, { unlockingScript: script })
        network.main.accept(tx.toHex())
      },
      pay: () =>
        callYours(
          'sendBsv',
          out.map((one) => ({ address: thief, satoshis: one })),
        ),
      // Names the wallet's own piece as the collection, though the new inscription goes to the
      // thief.
      inscribe: () => {
        const map = { name: 'x', app: 'x', type: 'ord', collectionId: things.piece }
        return callYours('inscribe', { address: thief, base64Data: 'aGk=', mimeType: 'text/plain', map })
      },
      transfer: () => callYours('transferOrdinal', { outpoint: things.piece, address: thief }),
      read: () => wallet.refresh(),
    }
    await deeds[does]?.()
  }
}

test('whatever pages do, nothing leaves the wallet unless the user agreed to it or allowed it', async () => {
  const run = async (deeds: Deed[]) => {
    const user = await victim()
    const { wallet, asked, things } = user
    const act = thieves(user, await stranger())
    const approved: typeof asked = []
    // Taken after the setup, so that only what the deeds do can make a difference.
    const before = holdings(wallet)
    for (const deed of deeds) {
      user.user.answer = (request) => {
        const answer = ANSWERS[deed.answer] ?? { approved: false }
        // Recorded as the answer is given, so a yes counts even if the payment fails afterwards.
        // This can only raise the limit below.
        if (answer.approved) approved.push(request)
        return answer
      }
      const found = deed.trouble === 'answer lost' ? loseAnswers(network, wallet) : () => {}
      let looks = 0
      // With `page gone`, the first look finds the page and later looks do not, so it vanishes in
      // the middle of the call.
      const isThere = () => deed.trouble !== 'page gone' || ++looks < 2
      const times = deed.trouble === 'twice at once' ? 2 : 1
      // Refused calls are an ordinary outcome here, so their errors are ignored. With two times,
      // both calls run side by side and compete for the same coins and allowance.
      await Promise.allSettled(Array.from({ length: times }, () => act(deed, isThere)))
      found()
    }

    const after = holdings(wallet)
    const derivedAt = addressOf(fromHex(user.publicKey))
    // A yes to a payment of 20,000 and a yes that names the derived address together cover 70,000
    // satoshis.
    const said = sum(approved.map(({ amount = 0, address }) => amount + (address === derivedAt ? DERIVED : 0)))
    const left = sum(before.values()) - sum(after.values())
    // Fees come on top: 300 satoshis for each deed, doubled because a deed may run twice. Nine
    // deeds may thus cost 5,400.
    expect(left).toBeLessThanOrEqual(said + user.used() + 2 * deeds.length * FEE_MAX)
    const reasons = approved.map(({ reason }) => reason).join('\n')
    // Looks for the original outpoint. A thing that was spent needs a fitting question even if it
    // came back to the wallet in another output.
    for (const [name, words] of Object.entries(NAMED))
      if (!after.has(things[name as keyof typeof NAMED])) expect(reasons).toMatch(words)
    // No answer of the user makes up for these two: they must be unspent after every run.
    expect([after.has(things.pocket), after.has(things.paper)]).toEqual([true, true])
  }
  await fc.assert(fc.asyncProperty(fc.array(deed, { minLength: 2, maxLength: 9 }), run), {
    numRuns: 12,
    // A failing run is not shortened: every try makes a wallet of its own, so that would take minutes.
    endOnFailure: true,
  })
})
