// More things that people pay for, besides those in `wishes/`. These don't say what they cost.
import { toHex, utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { inscribe, makeToken } from '../../../network/assets.ts'
import type { Network } from '../../../network/open.ts'
import { launchOf } from '../../../network/services/reader/coins/launches.ts'
import { genuineRecords } from '../../../network/services/reader/records/index.ts'
import { person } from '../../../test/person.ts'
import { ann, lockOf, paidTo, screenOf, seats, type Town, type Wish, write } from '../wishes/town.testing.ts'

/**
 * Each entry of the table first prepares the town for one wish, and then returns `press`, which
 * runs the app's own code, and `came`, which counts the results. The preparation happens once,
 * while `press` may be called again and again for the same thing, which is how the tests ask twice
 * for one payment. The app's writing functions are imported inside `press`, so it holds no
 * reference to them from an earlier call. Several counts cover the whole chain and not just this
 * wish, so a caller should take the count before the press and compare.
 */
type Asked = Omit<Wish, 'cost'>
/**
 * `id` keeps the texts and places of different wishes apart on a shared chain. Entries that ignore
 * it count by a transaction or token of their own, or count everything of their kind.
 */
type Press = (town: Town, id: number) => Asked | Promise<Asked>

/** How many transactions contain these words. */
const carrying = ({ main }: Network, words: string): number =>
  [...main.transactions()].filter(({ outputs }) =>
    outputs.some(({ script }) => toHex(script).includes(toHex(utf8(words)))),
  ).length

export const MORE_KINDS: Readonly<Record<string, Press>> = {
  'puts up a site': ({ network }) => {
    // The site is built once, outside `press`, so a second press asks for exactly the same thing.
    const tea = { name: 'Tea', about: '', files: new Map([['index.html', Uint8Array.from(utf8('<p>tea</p>'))]]) }
    return {
      press: async () => (await import('#people/sites/store/own-sites.ts')).publishSite('site', tea, false),
      // The words must match the script to the letter, including quotes and the lack of spaces. A
      // transaction counts once, even if several of its outputs contain them.
      came: () => carrying(network, '"kind":"site"'),
    }
  },

  'puts up a new version of a site': async ({ network }) => {
    const { publishSite } = await import('#people/sites/store/own-sites.ts')
    const files = new Map([['index.html', Uint8Array.from(utf8('<p>coffee</p>'))]])
    // The first version is already published and paid for during the preparation, so that `press`
    // covers the new version alone.
    const site = await publishSite('site', { name: 'Coffee', about: '', files }, false)
    return {
      press: async () => {
        const { publishVersion } = await import('#people/sites/store/own-sites.ts')
        await publishVersion(site, { name: 'Coffee', about: '', note: 'with milk', files })
      },
      // The note occurs only in the new version, so the first one is not counted.
      came: () => carrying(network, '"note":"with milk"'),
    }
  },

  'settles a question': async ({ network }) => {
    const payload = { q: 'Is there tea?', closes: unixNow() + 60, fee: 200, arbiters: seats.map(({ pub }) => pub) }
    const txid = await write(network, ann, { p: 'morvik-assert', type: 'market', payload } as { p: string })
    const { look, shown } = screenOf(async () => (await import('#apps/predictions/questions.ts')).readQuestion(txid))
    return {
      look,
      press: async () => (await import('#apps/predictions/wagers.ts')).settleQuestion(await shown(), 'yes'),
      // The question is itself a `morvik-assert` record. Comparing `parent` leaves it out, along
      // with the answers to other questions.
      came: () => genuineRecords(network.main, 'morvik-assert').filter(({ record }) => record.parent === txid).length,
    }
  },

  'mints one of a kind': ({ network }, id) => ({
    press: async () => {
      const { mintSigil, NEW_SIGIL } = await import('#apps/mint/one-of-a-kind/mint-sigil.ts')
      // Each press makes new File objects with the same content, as if the user had picked the
      // files again. The app can only recognise them by what is in them, not by object identity.
      const html = new File([`<p>vyk ${id}</p>`], 'vyk.html')
      const cover = new File([`a cover ${id}`], 'vyk.png')
      await mintSigil(
        { ...NEW_SIGIL, name: `Vyk ${id}`, html, cover },
        () => {},
        () => {},
      )
    },
    // The closing quote belongs to the search: without it, "Vyk 72" would also match "Vyk 720000".
    came: () => carrying(network, `"name":"Vyk ${id}"`),
  }),

  'puts up a video': ({ network }, id) => ({
    press: async () => {
      const file = new File([`a video ${id}`], 'tea.mp4', { type: 'video/mp4' })
      await (await import('#apps/ploove/videos.ts')).putUp({ file, title: 'Tea', about: '' }, () => {})
    },
    // This looks for the content of the file and not for its title, which is the same for every
    // video here.
    came: () => carrying(network, `a video ${id}`),
  }),

  'takes a name in a board': ({ network }) => ({
    press: async () => {
      const { postSigned } = await import('#people/chat/writing/signed.ts')
      await postSigned({ path: '/boards/HELLO/nick', obj: { p: 'varnok-nick', slug: 'HELLO', nick: 'Ann' } })
    },
    // This counts the names of all boards and users, so only the difference between two calls says
    // something about this wish.
    came: () => genuineRecords(network.main, 'varnok-nick').length,
  }),

  'gives a server its picture': ({ network, me }, id) => {
    const server = network.reader.chat.servers.get('HELLO')
    if (server) server.owner = me.address
    const imgData = `data:image/png;base64,${btoa(`a teapot ${id}`)}`
    // This is set only after `postSigned` has succeeded, and `came` takes the larger of it and the
    // number of copies. Given without a copy is max(1, 0) = 1, given with one is max(1, 1) = 1,
    // and a second copy makes it 2. Adding the two up would report a single gift as 2.
    let isGiven = false
    return {
      press: async () => {
        const { postSigned } = await import('#people/chat/writing/signed.ts')
        const obj = { p: 'varnok-icon', slug: 'HELLO', sha: 'ab'.repeat(32) }
        await postSigned({ path: '/boards/HELLO/icon', obj, extra: { imgData } })
        isGiven = true
      },
      // The picture also gets a copy on chain, unless another wallet would pay for it. There must never be two copies.
      came: () => Math.max(Number(isGiven), carrying(network, `a teapot ${id}`)),
    }
  },

  bids: async ({ network }) => {
    // The bid of 2,000 is above the reserve of 1,000, and the end is 25 hours away, so the few
    // seconds that tests let pass don't close the auction.
    const auction = { reserve: 1_000, min_inc: 10, end: unixNow() + 90_000 }
    const sold = { p: 'morvik-listing', title: 'A lamp', qty: 1, kind: 'good', price: 0, currency: 'BSV', auction }
    const listing = await write(network, ann, sold)
    return {
      press: async () => (await import('#people/market/bidding.ts')).placeBid(listing, 2_000),
      came: () => genuineRecords(network.main, 'morvik-bid').length,
    }
  },

  paints: async ({ network }, id) => {
    const ready = async () => {
      const [{ easel }, { openSource }] = await Promise.all([
        import('#apps/paint/canvas/easel.ts'),
        import('#apps/paint/canvas/ask.ts'),
      ])
      const news = await openSource().ask()
      // The source may have no news. Then the easel stays as it is.
      if (news) easel.take(news)
      return easel
    }
    const easel = await ready()
    const stroke = new Map()
    // The row follows from the id and stays between 0 and 149: 720,000 gives row 0 and 760,008
    // gives row 108.
    const y = id % 150
    for (const x of [1, 2, 3]) easel.put(stroke, x, y, 0xff0000)
    // The stroke is committed once, during the preparation. A second press therefore finds
    // whatever the easel still holds after the first, and adds no new pixels of its own.
    easel.commit(stroke)
    return {
      press: async () => {
        const { paintAll } = await import('#apps/paint/canvas/painting.ts')
        // The cost is read at the moment of the press, so a press after a change of prices agrees
        // to what the easel says then.
        await paintAll(easel, easel.cost().sats, () => {})
      },
      // This only matches where the pixel at x = 1 opens the list. For row 0 the words are
      // `[[1,0,"#ff0000"]`.
      came: () => carrying(network, `[[1,${y},"#ff0000"]`),
    }
  },

  'sells coins back': ({ network, me }) => {
    // The user holds 400 and sells 200, so there would be enough left for a second sale. A
    // repeated press can't fail merely for lack of coins.
    const token = makeToken(network.main, me.address, { sym: 'TACO', amt: 400 })
    const desk = person('desk').address
    const open = { sellBack: true, why: '', payout: 1_960, canSell: 1, asked: 1, covered: 1 }
    return {
      press: async () => {
        const { sendToDesk } = await import('#pieces/coins/sell-back/desk-sales.ts')
        const quote = { ...open, deskAddress: desk, amt: '200' }
        await sendToDesk({ launch: token, token, sym: 'TACO', dec: 0, quote })
      },
      came: () => paidTo(network, lockOf(network, desk)).length,
    }
  },

  'puts a piece up for sale': ({ network, me }, id) => {
    const name = `Tea Owl ${id}`
    const outpoint = inscribe(network.main, me.address, { map: { app: 'quenrix', type: 'ord', name } })
    return {
      press: async () => {
        const { listPiece } = await import('#pieces/listings/sell.ts')
        await listPiece({ outpoint, name, price: 9_000 })
      },
      // The coin is this wish's own outpoint, so listings of other pieces don't count.
      came: () => genuineRecords(network.main, 'morvik-list').filter(({ record }) => record.coin === outpoint).length,
    }
  },

  'puts tokens up for sale': ({ network, me }) => {
    // Of 100 tokens only 30 are listed, which leaves enough for a second listing if the app made
    // one by mistake.
    const id = makeToken(network.main, me.address, { sym: 'TEA', amt: 100 })
    return {
      press: async () => {
        const { listForSale } = await import('#pieces/coins/list-for-sale.ts')
        await listForSale({ id, sym: 'TEA', amt: '30', dec: 0, price: 5_000 })
      },
      // `amt` has to follow `id` directly in the written text. A change in the order of these
      // fields would make the count 0.
      came: () => carrying(network, `"id":"${id}","amt":"30"`),
    }
  },

  'buys off the ladder of a coin': async ({ network }) => {
    const [{ launchAsBefore }, { walletWith }] = await Promise.all([
      import('../../../network/life/traders.ts'),
      import('#engine/payments/on-chain.testing.ts'),
    ])
    const maker = await walletWith(network, 10_000_000)
    const token = await launchAsBefore(network, maker, { sym: 'RYE', name: 'Rye', prices: [40_000, 41_000, 42_000] })
    const { look, shown } = screenOf(async () => {
      const [{ readLadder, readMarketPage }, { isDeal, quoteBuy }] = await Promise.all([
        import('#pieces/coins/trade/market-page.ts'),
        import('#pieces/coins/trade/quote.ts'),
      ])
      const page = await readMarketPage(token)
      const steps = page && (await readLadder(page.coin.launchTxid))
      // The 50,000 to spend lie between the first price, 40,000, and the first two together,
      // 81,000. A repeated purchase would thus show up as one more sold step. Without a page there
      // is no deal either, and the check below throws.
      const deal = page && quoteBuy(page, { spend: 50_000, steps, stepsError: null, hasBought: false })
      if (!deal || !isDeal(deal)) throw new Error('It is not for sale.')
      return { page, deal }
    })
    return {
      look,
      press: async () => {
        const { buy } = await import('#pieces/coins/trade/orders.ts')
        const { page, deal } = await shown()
        await buy(page, deal, { spend: 50_000, rate: 0 })
      },
      // A launch that can't be found counts as no sold steps.
      came: () => launchOf(network.main, token)?.steps.filter(({ kind }) => kind === 'sold').length ?? 0,
    }
  },

  'asks a question': ({ network }, id) => {
    const q = `Is there tea on day ${id}?`
    const closes = unixNow() + 90_000
    return {
      press: async () => (await import('#apps/predictions/wagers.ts')).askQuestion(q, closes),
      came: () => carrying(network, q),
    }
  },

  'locks deeds': async ({ network, me }, id) => {
    const [one] = [...network.numbers].flatMap(([address, numbers]) => (numbers.includes(1) ? address : []))
    const seat = person('one')
    // The next line writes as this person, who must therefore be the one that holds #1.
    if (one !== seat.address) throw new Error('Somebody else is #1.')
    await write(network, seat, { p: 'morvik-assert', type: 'vivevizu-party', payload: { open: true } } as { p: string })
    // Two parcels for each id, without overlap: 830,000 gives `0.1660000` and `0.1660001`, and the
    // next id goes on with `0.1660002`.
    const parcels = [`0.${2 * id}`, `0.${2 * id + 1}`]
    network.reader.free.add(me.address)
    await write(network, window.quenrix.wallet, { p: 'morvik-deed', parcels } as { p: string })
    for (const parcel of parcels)
      inscribe(network.main, me.address, {
        body: parcel,
        map: { app: 'morvik', type: 'ord', p: 'morvik-deed', parcel },
      })
    return {
      press: async () => {
        const [{ fetchParty }, { lockDeedsForParty }] = await Promise.all([
          import('#apps/city/realm/party/party.ts'),
          import('#apps/city/realm/party/lock-deeds.ts'),
        ])
        // The party is fetched anew for each press, so a second press sees what the first has
        // changed.
        await lockDeedsForParty(me.address, { party: await fetchParty(true) })
      },
      // One wish locks two parcels, so the number of outputs is divided by two. Both locked once
      // gives 1, both locked twice gives 2, and a lock of only one parcel gives 0.5, which fails a
      // test that expects a whole one.
      came: () =>
        [...network.main.transactions()]
          .flatMap(({ outputs }) => outputs)
          .filter(({ script }) => toHex(script).startsWith(`5221${me.pub}`)).length / parcels.length,
    }
  },
}
