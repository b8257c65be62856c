// What people pay for, each as its button does it. Every wish is one of its own: it has an amount, a name or a thing that no other
// has. The app may have been started anew since it was pressed, so its code is loaded at each use.
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { potScriptHex } from '#chain/scripts/prediction-pot.ts'
import { recordScript } from '#chain/scripts/records/write.ts'
import { PeerPay } from '#chains/mail/peer-pay.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import { hosts } from '#common/hosts.ts'
import { makeToken } from '../../../network/assets.ts'
import type { Network } from '../../../network/open.ts'
import { friendKey } from '../../../network/services/friends.ts'
import { genuineRecords } from '../../../network/services/reader/records/index.ts'
import { testWallet } from '../../../network/services/test-wallet.ts'
import { person } from '../../../test/person.ts'

/**
 * Builds payments of many kinds against the test network, each as one wish with its own press,
 * price and count of results. A kind first puts what it needs on the network, such as a listing, a
 * question or a token, and returns closures that share that setup. `settle` has to run before,
 * because the kinds count on the keys, numbers, price and collection that it enters. `press` pays
 * through the app, while `came` counts on the chain, at a service or in what the app has stored,
 * so 1 means paid once and 2 means paid twice. Where the price is learnt during the press, `cost`
 * is 0 until then.
 */
export interface Wish {
  press: () => Promise<unknown>
  /** What the button says, in satoshis. */
  cost: () => number
  /** How often whoever pays has what they paid for, or whoever is paid has the money and knows of it. */
  came: () => number | Promise<number>
  /** What its screen does when it opens, before anybody can press; it shows what they have by then. */
  open?: () => Promise<unknown>
  /** What the app does by itself a while after it was opened. */
  later?: () => Promise<unknown>
  /** Nobody needs to hear of the payment but the chain: it stands in the History of a new phone, too. */
  isPlain?: true
}

export interface Town {
  network: Network
  /** Who pays. */
  me: { address: string; pub: string }
}

export const ann = person('ann')
export const bob = person('bob')
/**
 * The place in this list is also the number that `settle` gives: 'zero' gets 0 and 'two' gets 2.
 * Their keys, in this order, are the arbiters of a bet.
 */
const seats = ['zero', 'one', 'two'].map(person)
const SHIP_TO = '4 Quay Street'
const MINT = 'owls'

/**
 * Puts a record on the chain without the user's wallet: `by` signs it with the present time, and
 * the network pays for the output of 0 satoshis. The returned txid is how later records name this
 * one, as an offer names its listing.
 */
const write = async ({ main }: Network, by: typeof ann, record: { p: string }): Promise<string> => {
  const signed = await by.signRecord({ ...record, t: unixNow() })
  return main.pay([{ script: fromHex(recordScript(signed.p, signed)), satoshis: 0 }]).txid
}

/** Satoshis in outputs with this lock, whatever is inscribed before it. */
const paidTo = ({ main }: Network, lock: string): number[] =>
  [...main.transactions()].flatMap(({ outputs }) =>
    outputs.flatMap(({ script, satoshis }) => (toHex(script).endsWith(lock) ? [satoshis] : [])),
  )
/**
 * In hex, because `paidTo` compares the end of a script with it.
 */
const lockOf = ({ main }: Network, address: string): string => toHex(main.lockOf(address))

/** Everybody whom the wishes need. */
export function settle({ network, me }: Town): void {
  for (const { address, pub } of [ann, bob, me, ...seats]) network.reader.keys.set(address, pub)
  // '#8' in the wishes below leads to Bob through this entry.
  network.numbers.set(bob.address, [8])
  for (const [number, { address }] of seats.entries()) network.numbers.set(address, [number])
  network.reader.prices.set('morvik-domain', 20_000)
  // `mints` reads this collection and counts its `pieces`, so the list has to start as an array
  // that the network can add to.
  network.apps.collections.all.set(MINT, {
    id: MINT,
    name: 'Owls',
    creator: ann.address,
    status: 'live',
    featured: false,
    supply: 10_000,
    description: '',
    priceSats: 9_000,
    royaltyBps: 0,
    width: 1,
    height: 1,
    mode: 'both',
    layers: [{ name: 'Sky', variants: [{ name: 'Night', weight: 1 }] }],
    pictures: new Map(),
    pieces: [],
  })
}

/**
 * Ann lists a thing, and the wish buys it. With `offered`, the user's offer and Ann's acceptance
 * go on the chain first, and the deal is made at that price. The id goes into price and title: 7
 * gives 'Thing 7' for 50_007, and the title is how `came` finds the orders.
 */
async function purchase({ network, me }: Town, id: number, kind: 'good' | 'digital', offered?: number): Promise<Wish> {
  const price = 50_000 + id
  const title = `Thing ${id}`
  const thing = { p: 'morvik-listing', title, qty: 1_000, kind, price, currency: 'BSV' }
  const listing = await write(network, ann, thing)
  let offer: string | undefined
  if (offered) {
    const made = { p: 'morvik-offer', listing, amount: offered, message: '' }
    // The offer has to carry the signature of the user, who buys later. `write` calls nothing but
    // `signRecord`, so the rest of Bob only completes the type.
    offer = await write(network, { ...bob, signRecord: (record) => window.quenrix.wallet.signRecord(record) }, made)
    await write(network, ann, { p: 'morvik-accept', offer } as { p: string })
  }
  const told = () => network.reader.chat.messages.length
  // Counted when the wish is made, so that messages of earlier wishes do not count.
  const before = told()
  // Known once `dealFor` has answered. `cost` reads it through the closure, so it has to be asked
  // after the press.
  let total = 0
  return {
    press: async () => {
      const [{ readListing }, { buyListing, dealFor }] = await Promise.all([
        import('#people/market/reading.ts'),
        import('#people/market/buying/buy.ts'),
      ])
      const { listing: found } = await readListing(listing)
      if (!found) throw new Error('It is not for sale.')
      // The offer and its price go in together or not at all; spreading undefined adds nothing.
      const deal = await dealFor(found, { shipTo: SHIP_TO, ...(offer && { offer, price: offered }) })
      total = deal.total
      await buyListing(deal)
    },
    cost: () => total,
    came: () => {
      // For a good, an order counts as much as the messages sent since: one order and no message
      // gives 0, one order and two messages give 2. A file needs no address, so its orders are
      // counted themselves.
      const orders = genuineRecords(network.main, 'morvik-order').filter(({ record }) => record.title === title).length
      // Without the address nothing is shipped; twice would be one too many.
      return kind === 'good' && orders > 0 ? told() - before : orders
    },
    later: async () => {
      const { readOwnOrders } = await import('#people/market/orders.ts')
      await readOwnOrders(me.address)
    },
  }
}

/**
 * The id keeps wishes of one kind apart. A kind that has to write to the chain first returns a
 * promise.
 */
type Kind = (town: Town, id: number) => Wish | Promise<Wish>

export const KINDS: Readonly<Record<string, Kind>> = {
  'pays an address': ({ network }, id) => {
    // The key comes from the id, so the address is the same at each call and no other id shares
    // it. The outputs with its lock are therefore the payments of this wish.
    const to = addressOf(publicKeyOf(sha256(utf8(`somebody ${id}`))))
    const satoshis = 4_000 + id
    return {
      press: () => window.quenrix.wallet.send({ to, satoshis }),
      cost: () => satoshis,
      came: () => paidTo(network, lockOf(network, to)).length,
      isPlain: true,
    }
  },

  'pays a person': ({ network }, id) => {
    const amount = 20_000 + id
    // For `came` to find anything, this wallet needs the key behind '#8'. It only looks at what
    // waits and accepts nothing, so it can be asked repeatedly.
    const { wallet } = testWallet(network, sha256(utf8('test person bob')))
    return {
      press: () => window.quenrix.pay.send(undefined, '#8', amount),
      cost: () => amount,
      came: async () => {
        const waiting = await new PeerPay(wallet, hosts.reader).waiting()
        return waiting.filter(({ token }) => token.amount === amount).length
      },
      later: tellPayees,
    }
  },

  'pays a paymail': ({ network }, id) => {
    const name = `friend${id}`
    const lock = lockOf(network, addressOf(publicKeyOf(friendKey(name))))
    return {
      press: () => window.quenrix.paymail.send(undefined, `${name}@friends.example`, 6_000),
      cost: () => 6_000,
      // One payment makes two outputs with this lock, so 2 outputs count as 1 payment and 4 as 2.
      came: () => paidTo(network, lock).length / 2,
      later: tellPayees,
    }
  },

  'tips a person': ({ network }, id) => {
    const sats = 1_000 + id
    return {
      press: async () => (await import('#people/paying/tips.ts')).tipPerson('#8', sats),
      cost: () => sats,
      came: () => genuineRecords(network.main, 'morvik-tip').filter(({ record }) => record.amount === sats).length,
    }
  },

  'buys in escrow': (town, id) => purchase(town, id, 'good'),
  'buys a file': (town, id) => purchase(town, id, 'digital'),
  'buys at the price that was offered': (town, id) => purchase(town, id, 'good', 30_000 + id),

  bets: async ({ network }, id) => {
    const q = `Will it rain on day ${id}?`
    const arbiters = seats.map(({ pub }) => pub)
    const payload = { q, closes: unixNow() + 86_400, fee: 200, arbiters }
    // The txid names the question, both for the bet and for the script of its pot.
    const question = await write(network, ann, { p: 'morvik-assert', type: 'market', payload } as { p: string })
    const sats = 1_000 + id
    return {
      press: async () => (await import('#apps/predictions/wagers.ts')).placeBet(question, 'yes', sats, q),
      // One goes to a mark by which bets are found.
      cost: () => sats + 1,
      // The script is made from the question and the arbiters, so bets on other questions have
      // another lock. The arbiters have to be the same as in the payload.
      came: () => paidTo(network, potScriptHex(question, arbiters)).length,
    }
  },

  mints: ({ network }) => {
    const made = () => network.apps.collections.all.get(MINT)?.pieces.length ?? 0
    // The collection is shared and a piece has no mark of this wish, so whatever was minted since
    // this moment counts.
    const before = made()
    return {
      press: async () => {
        const [{ readCollection }, { mintPiece }] = await Promise.all([
          import('#apps/mint/collections/collection.ts'),
          import('#apps/mint/collections/minting.ts'),
        ])
        await mintPiece((await readCollection(MINT)).collection, '', () => {})
      },
      cost: () => 11_100,
      came: () => made() - before,
      open: async () => (await import('#apps/mint/collections/minting.ts')).finishPendingMints(),
    }
  },

  'buys a board': ({ network, me }, id) => {
    const slug = `B${id}`
    let price = 0
    // Agrees at once in place of the user, and keeps the price that was asked, which `cost` then
    // returns.
    const agree = async (satoshis: number) => {
      price = satoshis
      return true
    }
    return {
      press: async () => {
        const { buyBoard } = await import('#people/boards/buy-board.ts')
        await buyBoard(me.address, { slug, name: 'Teas', description: '' }, agree)
      },
      cost: () => price,
      // A board has one owner, so this is 1 once the user has it, and 0 before.
      came: () => (network.reader.chat.servers.get(slug)?.owner === me.address ? 1 : 0),
      later: async () => (await import('#people/boards/buy-board.ts')).finishBoards(),
    }
  },

  'books an ad': ({ me }, id) => {
    const url = `https://shop.example/${id}`
    const picture = new Blob([`GIF89a ${id}`], { type: 'image/gif' })
    const form = { shape: 'square', where: '', minutes: 60, url, html: '', alt: '' } as const
    return {
      press: async () => {
        const [{ book }, { readRates }] = await Promise.all([import('#apps/ads/book.ts'), import('#apps/ads/rates.ts')])
        await book(form, picture, await readRates(), [], () => {})
      },
      // The 60 is the form's `minutes`, which makes 4_800 in all.
      cost: () => 80 * 60,
      came: async () => {
        const { readOwnAds } = await import('#apps/ads/booked.ts')
        return (await readOwnAds(me.address)).filter((ad) => ad.url === url && ad.paid).length
      },
    }
  },

  'registers a name': ({ network }, id) => {
    const name = `name${id}.vyk`
    return {
      press: () => window.quenrix.wallet.registerName(name, undefined, 20_000),
      cost: () => 20_000,
      came: () => genuineRecords(network.main, 'morvik-domain').filter(({ record }) => record.name === name).length,
    }
  },

  'pays another year of a name': async ({ network }, id) => {
    const name = `old${id}.vyk`
    // The name has to exist before it can be renewed. This payment belongs to the setup: `came`
    // counts renewals and not registrations.
    await window.quenrix.wallet.registerName(name, undefined, 20_000)
    return {
      press: () => window.quenrix.wallet.renewName(name, 20_000),
      cost: () => 20_000,
      came: () => genuineRecords(network.main, 'morvik-renew').filter(({ record }) => record.name === name).length,
    }
  },

  'pays a founder': ({ network }, id) => {
    const to = addressOf(publicKeyOf(sha256(utf8(`founder ${id}`))))
    const founders = () => import('#apps/founders/split/payments.ts')
    return {
      press: async () => {
        const { payOnce, sentToTwo } = await founders()
        await payOnce(sentToTwo, { to, sats: 7_000, body: {} })
      },
      cost: () => 7_000,
      came: () => paidTo(network, lockOf(network, to)).length,
      // Its page shows what was sent.
      open: founders,
    }
  },

  'sends tokens': ({ network, me }, id) => {
    // The user gets 100 tokens and the wish sends 30 of them, so one wish cannot run short if it
    // is pressed twice.
    const token = makeToken(network.main, me.address, { sym: 'GOLD', amt: 100 })
    const to = addressOf(publicKeyOf(sha256(utf8(`holder ${id}`))))
    return {
      press: () => window.quenrix.wallet.sendToken({ id: token, amt: '30', dec: 0, to }),
      cost: () => 1,
      // An inscription stands before the lock in such an output. `paidTo` still finds it, as it
      // compares the end of the script.
      came: () => paidTo(network, lockOf(network, to)).length,
    }
  },

  'buys casino chips': ({ me }) => {
    const who = me.address
    const code = () => Promise.all([import('#apps/casino/cage/buying.ts'), import('#apps/casino/chips/chips.ts')])
    let before: number | null = null
    /** As the casino does at its opening. */
    const visit = async () => {
      const { chipCopies } = await import('#apps/casino/chips/copies.ts')
      const copies = chipCopies(who)
      await copies.keepUp()
      const [{ settleOpen, tellPotPaid }, { boughtOf }] = await code()
      // Set at the first visit and kept at later ones. It is read before `settleOpen`, so that
      // chips which arrive while an open purchase is settled count as come.
      before ??= boughtOf(who)
      await settleOpen(who)
      await tellPotPaid()
      await copies.save()
    }
    return {
      press: async () => {
        await visit()
        const [{ buyFromPot }] = await code()
        await buyFromPot({ who, dollars: 100 })
        await visit()
      },
      cost: () => 10_000,
      // 100 dollars are bought at a time, so a difference of 100 is one purchase and 200 would be
      // two.
      came: async () => ((await code())[1].boughtOf(who) - (before ?? 0)) / 100,
      open: visit,
    }
  },

  'funds a city': ({ network, me }) => {
    network.main.mine()
    // The new block gives a height that no earlier city has used: at height 12 the parcel is
    // '12.0'.
    const parcel = `${network.main.tip.height}.0`
    // Opens the city anew at each use, so that `came` reads what was stored and not what an
    // earlier press held in memory.
    const open = async () => {
      const { openCity } = await import('#apps/city/saves/open-city.ts')
      const opened = await openCity(parcel, { me: me.address, mine: true, signal: new AbortController().signal })
      if (opened.visiting) throw new Error('That is the city of somebody else.')
      return opened.city
    }
    return {
      press: async () => (await import('#apps/city/play/founding/found-city.ts')).addFunds(await open(), 5_000),
      cost: () => 5_000,
      came: async () => (await open()).sim.txids.length,
      open: async () => (await import('#apps/city/play/founding/found-city.ts')).settleIn(await open()),
    }
  },
}

async function tellPayees(): Promise<void> {
  // Renamed, because the function around it has the same name and would otherwise be hidden.
  const [{ tellPayees: tell }, { requireWallet }] = await Promise.all([
    import('../services/tell-payees.ts'),
    import('../session.ts'),
  ])
  await tell(requireWallet())
}
