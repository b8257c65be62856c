// What the network sells or keeps: names, land, boards, ads, mints, bets, chips and cities.
import { potScriptHex } from '#chain/scripts/prediction-pot.ts'
import { unixNow } from '#common/clock.ts'
import { deedsOf } from '../../../network/services/reader/land.ts'
import { genuineRecords } from '../../../network/services/reader/records/index.ts'
import { ann, type Kind, MINT, paidTo, screenOf, seats, write } from './town.testing.ts'

export const NETWORK = {
  bets: async ({ network }, id) => {
    const q = `Will it rain on day ${id}?`
    const arbiters = seats.map(({ pub }) => pub)
    const payload = { q, closes: unixNow() + 86_400, fee: 200, arbiters }
    const question = await write(network, ann, { p: 'morvik-assert', type: 'market', payload } as { p: string })
    const sats = 1_000 + id
    return {
      press: async () => (await import('#apps/predictions/wagers.ts')).placeBet(question, 'yes', sats, q),
      // One more satoshi goes to an output by which bets are found.
      cost: () => sats + 1,
      came: () => paidTo(network, potScriptHex(question, arbiters)).length,
    }
  },

  mints: ({ network }) => {
    const made = () => network.apps.collections.all.get(MINT)?.pieces.length ?? 0
    const before = made()
    let price = 0
    const { look, shown } = screenOf(async () => {
      const { priceOf, readCollection } = await import('#apps/mint/collections/collection.ts')
      const { collection } = await readCollection(MINT)
      price = priceOf(collection)
      return collection
    })
    return {
      look,
      press: async () => (await import('#apps/mint/collections/minting.ts')).mintPiece(await shown(), '', () => {}),
      cost: () => price,
      came: () => made() - before,
      open: async () => {
        const { finishPendingMints, mintOrders } = await import('#apps/mint/collections/minting.ts')
        const finishing = finishPendingMints()
        // Only wait for this if the payment went out. If not, the app asks about it for a minute, and no user waits for
        // that long.
        if (mintOrders.paid().some(({ txid }) => network.main.tx(txid))) await finishing
      },
    }
  },

  'buys a board': ({ network, me }, id) => {
    const slug = `B${id.toString(36).toUpperCase()}`
    // If the wallet was locked during a press, that press may have agreed to an older price than the next one.
    const costs = new Set<number>()
    const agree = async (satoshis: number) => {
      costs.add(satoshis)
      return true
    }
    return {
      press: async () => {
        const { buyBoard } = await import('#people/boards/buy-board.ts')
        await buyBoard(me.address, { slug, name: 'Teas', description: '' }, agree)
      },
      cost: () => [...costs].at(-1) ?? 0,
      costs,
      came: () => (network.reader.chat.servers.get(slug)?.owner === me.address ? 1 : 0),
      later: async () => (await import('#people/boards/buy-board.ts')).finishBoards(),
    }
  },

  'books an ad': ({ me }, id) => {
    const url = `https://shop.example/${id}`
    const picture = new Blob([`GIF89a ${id}`], { type: 'image/gif' })
    const form = { shape: 'square', where: '', minutes: 60, url, html: '', alt: '' } as const
    let price = 0
    const { look, shown } = screenOf(async () => {
      // The user has opened the screen for ads by now, so load the code of its button, too.
      const [{ costOf, readRates }] = await Promise.all([import('#apps/ads/rates.ts'), import('#apps/ads/book.ts')])
      const rates = await readRates()
      price = costOf(rates, form.shape, form.minutes)
      return rates
    })
    return {
      look,
      press: async () => {
        const { book } = await import('#apps/ads/book.ts')
        const booked = await book(form, picture, await shown(), [], () => {})
        if ('changed' in booked) throw new Error('Its price has changed.')
      },
      cost: () => price,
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
    await window.quenrix.wallet.registerName(name, undefined, 20_000)
    return {
      press: () => window.quenrix.wallet.renewName(name, 20_000),
      cost: () => 20_000,
      came: () => genuineRecords(network.main, 'morvik-renew').filter(({ record }) => record.name === name).length,
    }
  },

  'founds land': ({ network, me }, id) => {
    const parcel = `0.${id}`
    return {
      press: async () => {
        const { failed, waiting } = await window.quenrix.wallet.foundParcels([parcel], { cards: false, most: 3_000 })
        if (failed[0]) throw new Error(failed[0].why)
        // The payment went out, or still may, but the network has not listed the land yet.
        if (waiting.length > 0) throw new Error('It may be paid for: try again in a few minutes.')
      },
      cost: () => 3_000,
      // Count the payments, because there must not be two for the same land.
      came: () =>
        deedsOf(network).get(parcel)?.founder === me.address
          ? genuineRecords(network.main, 'morvik-deed').filter(({ record }) => String(record.parcels) === parcel).length
          : 0,
    }
  },

  'buys casino chips': ({ me }) => {
    const who = me.address
    const code = () => Promise.all([import('#apps/casino/cage/buying.ts'), import('#apps/casino/chips/chips.ts')])
    let before: number | null = null
    /** What the casino does when it opens. */
    const visit = async () => {
      const { chipCopies } = await import('#apps/casino/chips/copies.ts')
      const copies = chipCopies(who)
      await copies.keepUp()
      const [{ settleOpen, tellPotPaid }, { boughtOf }] = await code()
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
      came: async () => ((await code())[1].boughtOf(who) - (before ?? 0)) / 100,
      open: visit,
    }
  },

  'funds a city': async ({ network, me }) => {
    network.main.mine()
    const parcel = `${network.main.tip.height}.0`
    const open = async () => {
      const { openCity } = await import('#apps/city/saves/open-city.ts')
      const opened = await openCity(parcel, { me: me.address, mine: true, signal: new AbortController().signal })
      if (opened.visiting) throw new Error('That is the city of somebody else.')
      return opened.city
    }
    /** Returns the city on the screen, or opens it again if it was closed. */
    const shown = async () => (await import('#apps/city/saves/city-in-play.ts')).cityInPlay(parcel) ?? open()
    await open()
    return {
      press: async () => (await import('#apps/city/play/founding/found-city.ts')).addFunds(await shown(), 5_000),
      cost: () => 5_000,
      came: async () => (await open()).sim.txids.length,
      open: async () => (await import('#apps/city/play/founding/found-city.ts')).settleIn(await open()),
    }
  },
} satisfies Record<string, Kind>
