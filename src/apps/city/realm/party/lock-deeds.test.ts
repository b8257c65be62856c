// Deeds go under their locks and come back, whatever fails on the way: the network, the wallet's payment, or the whole
// app.
import '../../../../../test/page-in-node.ts'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { toHex } from '#common/bytes.ts'
import type { OnLocking } from '#common/types/facade-assets.ts'
import { hold } from '#engine/holdings.testing.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { openChain, walletWith } from '#engine/payments/on-chain.testing.ts'
import { pieceAt } from '#engine/pieces/on-chain.testing.ts'
import { loseAnswers } from '#facade/app-wallet/app-wallet.testing.ts'
import { inscribe } from '../../../../../network/assets.ts'
import { neighbourKey, writeRecord } from '../../../../../network/neighbours.ts'
import type { Network } from '../../../../../network/open.ts'
import type { Faults } from '../../../../../network/service.ts'
import { fakeFacade } from '../../../../../test/fake-facade.ts'
import { fetchPartyLocks, knowsKeys, lockDeedsForParty } from './lock-deeds.ts'
import { fetchParty } from './party.ts'
import { handLocksOver, unsentOf } from './unsent-locks.ts'

const seat = neighbourKey('Oda')
let network: Network
let districts = 0

/**
 * Written with the key of `seat`, whose address gets number 1 in `beforeAll`, so the network takes
 * it as the switch of party mode.
 */
const setOpen = (open: boolean) =>
  writeRecord(network, seat, { p: 'morvik-assert', type: 'vivevizu-party', payload: { open } })

beforeAll(async () => {
  network = await openChain()
  network.numbers.set(addressOf(publicKeyOf(seat)), [1])
})
afterAll(() => network.close())
afterEach(() => fail(null))

/**
 * Passing null ends the faults. `afterEach` does this too, so that a test that stops halfway
 * doesn't spoil the next one.
 */
const fail = (faults: Faults | null, names = ['explorer', 'arc', 'reader', 'fallback-reader']) => {
  for (const name of names) network.fault(name, faults)
}
const READERS = ['reader', 'fallback-reader']

interface Holder {
  wallet: MasterWallet
  address: string
}

/** The identity of the newest holder. */
let inFront = { pub: '', address: '' }

/** Somebody with two deeds, each with its card. */
async function holder(): Promise<Holder> {
  const wallet = await walletWith(network, 50_000)
  const key = wallet.identityRootKey()
  const address = addressOf(publicKeyOf(key))
  inFront = { pub: toHex(publicKeyOf(key)), address }
  network.reader.free.add(address)
  // `districts` grows with each holder, so no two tests share a plot: the first holder gets 0.0
  // and 0.1, the next one 1.0 and 1.1.
  const parcels = [0, 1].map((index) => `${districts}.${index}`)
  districts++
  await writeRecord(network, key, { p: 'morvik-deed', parcels })
  const cards = parcels.map((parcel) =>
    inscribe(network.main, address, { body: parcel, map: { app: 'morvik', type: 'ord', p: 'morvik-deed', parcel } }),
  )
  network.main.mine()
  const at = { address, sourceId: wallet.identitySource()?.id ?? '' }
  hold(wallet, { ordinals: cards.map((card) => pieceAt(card, at)) })
  return { wallet, address }
}

type PartyLock = typeof window.quenrix.wallet.partyLock
type Move = (deeds: Parameters<PartyLock>[0], keys: Parameters<PartyLock>[1], onLocking?: OnLocking) => Promise<unknown>

/** The wallet's own way to lock deeds. */
const moveOf =
  ({ wallet }: Holder): Move =>
  (deeds, keys, onLocking) =>
    wallet.partyLock(deeds, keys, { onLocking })

/**
 * The address is a function because `inFront` changes with each new holder, and
 * `lockDeedsForParty` checks who is in front before it locks.
 */
const useMove = (move: Move) => fakeFacade({ wallet: { identityAddress: () => inFront, partyLock: move as PartyLock } })

/** The outputs that are locked to three keys, the first of them this holder's. */
const locksOf = ({ wallet }: Holder) => {
  // Nothing here leaves out outputs that were spent later, so a deed that was locked twice would
  // show up twice.
  const start = `5221${toHex(publicKeyOf(wallet.identityRootKey()))}`
  return [...network.main.transactions()]
    .flatMap(({ outputs }) => outputs)
    .filter(({ script }) => toHex(script).startsWith(start))
}

/** Called when the app closes in the middle of locking. */
let end = () => {}
/**
 * The promise never settles, so whatever `lock` would do after the wallet's answer doesn't happen,
 * just as in an app that was closed. `end` lets the test go on.
 */
const ended = () => {
  end()
  return new Promise<never>(() => {})
}

/**
 * The outer function runs while the test prepares the facade, the inner one when `lock` calls the
 * wallet. So the first trouble starts before anything is asked, and the others only once the
 * wallet is at work.
 */
const troubles: [string, (who: Holder) => Move][] = [
  [
    'the network cannot say which deeds are locked',
    (who) => {
      fail({ drop: true, only: 'party/locks' }, READERS)
      return moveOf(who)
    },
  ],
  [
    'the answer to the payment is lost',
    (who) => async (deeds, keys, onLocking) => {
      const findAgain = loseAnswers(network, who.wallet)
      const moved = await moveOf(who)(deeds, keys, onLocking)
      findAgain()
      fail({ drop: true }, READERS)
      return moved
    },
  ],
  [
    'the network is gone when it should take the locks',
    (who) => async (deeds, keys, onLocking) => {
      const moved = await moveOf(who)(deeds, keys, onLocking)
      // The fault starts after the wallet has finished, so the list of deeds could still be read
      // and only the handover fails. The locks stay written down on the device.
      fail({ drop: true }, READERS)
      return moved
    },
  ],
  [
    'the network has taken them, and its answer is lost',
    (who) => async (deeds, keys, onLocking) => {
      const moved = await moveOf(who)(deeds, keys, onLocking)
      // `handLocksOver` fails before it can drop the locks, so the device still holds locks that
      // the network has already taken. Offering them a second time must do no harm.
      fail({ loseAnswer: true }, READERS)
      return moved
    },
  ],
  [
    'the app ends when the payment has left',
    (who) => async (deeds, keys, onLocking) => {
      await moveOf(who)(deeds, keys, onLocking)
      return ended()
    },
  ],
  [
    'the app ends before the payment leaves',
    (who) => async (deeds, keys, onLocking) => {
      await moveOf(who)(deeds, keys, (locks, raw) => {
        // The locks are written down first, as they would be in the app, and only then does the
        // error keep the payment from leaving. What remains is the raw transaction, which
        // `handLocksOver` offers together with the locks.
        onLocking?.(locks, raw)
        throw new Error('The app is gone.')
      })
      return ended()
    },
  ],
]

test.each(troubles)('deeds are locked only once and come back, even if %s', async (_, trouble) => {
  const who = await holder()
  await setOpen(true)
  const party = await fetchParty(true)
  useMove(trouble(who))
  // `end` has to be set before the locking starts, because the troubles in which the app ends call
  // it from inside the wallet's move.
  const isOver = new Promise<void>((resolve) => {
    end = resolve
  })
  // Three ways out: the locking succeeds, it fails, which is ignored here, or the app ends and the
  // promise of the locking stays open for good.
  await Promise.race([lockDeedsForParty(who.address, { party }).catch(() => null), isOver])
  fail(null)

  // The app is opened again, and the button is pressed once more.
  useMove(moveOf(who))
  // With a single round, `handLocksOver` returns without a pause, even if the network says that it
  // is too early.
  await handLocksOver(who.address, 1)
  const { left } = await lockDeedsForParty(who.address, { party })
  expect([left, unsentOf(who.address)]).toEqual([[], []])
  expect((await fetchPartyLocks(who.address)).map(({ locked }) => locked)).toEqual([true, true])
  // Two deeds and two locks: neither the repeated offer nor the second press has locked a deed
  // again.
  expect(locksOf(who)).toHaveLength(2)

  // Closing party mode makes the network give the deeds back, so each card must now lie in an
  // output with the holder's ordinary lock.
  await setOpen(false)
  const back = await fetchPartyLocks(who.address)
  const places = back.map(({ outpoint }) => {
    const [txid = '', vout] = outpoint.split('_')
    return network.main.tx(txid)?.outputs[Number(vout)]
  })
  expect(back.map(({ locked }) => locked)).toEqual([false, false])
  expect(places.map((place) => place && toHex(place.script))).toEqual(
    Array(2).fill(toHex(network.main.lockOf(who.address))),
  )
})

test('a lock that has ended does not prevent the next one', async () => {
  const who = await holder()
  await setOpen(true)
  const party = await fetchParty(true)
  useMove(async (...asked) => {
    const moved = await moveOf(who)(...asked)
    // The network takes the locks, but the device doesn't learn of it and keeps its note.
    fail({ loseAnswer: true }, READERS)
    return moved
  })
  await lockDeedsForParty(who.address, { party }).catch(() => null)
  // The network neither keeps nor refuses the locks, so they have to be offered again later.
  fail({ refuse: { status: 200, text: '{"kept":[],"refused":[]}' } }, READERS)
  await handLocksOver(who.address, 1)
  fail(null)
  await setOpen(false)
  const back = await fetchPartyLocks(who.address)
  const at = { address: who.address, sourceId: who.wallet.identitySource()?.id ?? '' }
  // The deeds came back in new outputs, so the wallet has to hold these before it can lock them
  // again.
  hold(who.wallet, { ordinals: back.map(({ outpoint }) => pieceAt(outpoint, at)) })
  // One note for two deeds, because both were locked in one transaction.
  expect(unsentOf(who.address)).toHaveLength(1)

  await setOpen(true)
  useMove(moveOf(who))
  // The old note must not hold the deeds back: it names the outputs of the ended locks, and the
  // deeds now lie elsewhere, so `waiting` doesn't match them.
  expect(await lockDeedsForParty(who.address, { party })).toEqual({ locked: 2, left: [] })
  // The old note is offered first, then the new one. When the network keeps the new locks, `drop`
  // also removes the older locks of the same deeds.
  expect(unsentOf(who.address)).toEqual([])
})

test('no deed is locked if the device is full, or if the network has other keys than the user has seen', async () => {
  const who = await holder()
  await setOpen(true)
  const party = await fetchParty(true)
  const facade = useMove(moveOf(who))
  // The same two keys in swapped places are enough to count as new keys, since `keysOf` joins them
  // in order.
  const others = { ...party, house: party.referee, referee: party.house }
  await expect(lockDeedsForParty(who.address, { party: others })).rejects.toThrow('new keys')
  // The refusal comes before the keys are stored and before the wallet is asked for anything.
  expect([knowsKeys(who.address, party), facade.calls]).toEqual([false, []])

  const { setItem } = localStorage
  // A lock that can't be written down must not leave, so the error has to stop the wallet before
  // it pays.
  localStorage.setItem = () => {
    throw new Error('full')
  }
  await expect(lockDeedsForParty(who.address, { party })).rejects.toThrow('no room left')
  localStorage.setItem = setItem
  expect([locksOf(who), unsentOf(who.address)]).toEqual([[], []])

  expect(await lockDeedsForParty(who.address, { party })).toEqual({ locked: 2, left: [] })
  expect(knowsKeys(who.address, party)).toBe(true)
})
