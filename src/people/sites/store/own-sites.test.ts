// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { txidOf } from '#chain/tx/read.ts'
import { utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { useRequest } from '#common/request.ts'
import type { OnSigned } from '#common/types/payments.ts'
import { type FacadeAnswers, fakeFacade } from '../../../../test/fake-facade.ts'
import { sampleState } from '../../../../test/samples.ts'
import { announceVersion, listOwnSites, publishSite, publishVersion } from './own-sites.ts'

const OUTPOINT = `${'ab'.repeat(32)}_0`
/** The smallest transaction there is. */
const TX = `01000000${'00'.repeat(6)}`
const TXID = txidOf(TX)
const OWNER = `02${'cd'.repeat(32)}`
const AWAY = new Failure('busy', 'No answer.')
const TEA = { name: 'Tea', about: '', files: new Map([['index.html', utf8('<h1>Tea</h1>')]]) }

let putBack = () => {}
afterEach(() => putBack())

test('a paid version of a site that could not be announced is announced later, and not paid for again', async () => {
  let isThere = false
  putBack = useRequest(async (url) => {
    if (url.includes(TXID)) return isThere ? Response.json({ hex: TX }) : new Response('', { status: 404 })
    return Response.json(url.includes('history') ? { result: [] } : [])
  })
  const site = { site: '12'.repeat(16), kind: 'site', name: 'Tea', key: null, entry: OUTPOINT, n: 1 } as const
  let kept: object[] = [{ ...site, waiting: null, at: 1 }]
  const facade = fakeFacade({
    wallet: {
      siteOwner: OWNER,
      siteHeadAddress: '1BoatSLRHtKNngkdXEeobR76b53LETtpyT',
      siteSign: 'signed',
      state: sampleState(),
      sitesList: () => kept as never,
      saveSites: (list) => {
        kept = list
        return true
      },
      inscribe: { txid: TXID, outpoint: `${TXID}_0`, rawTx: '' },
      postSiteHead: new Failure('busy', 'No answer.'),
    },
  })
  const paid = await publishVersion({ ...site, waiting: null, at: 1 }, TEA)
  const waiting = { n: 2, manifest: `${TXID}_0` }
  expect([paid.waiting, kept]).toMatchObject([waiting, [{ n: 1, waiting }]])

  facade.set({ wallet: { postSiteHead: { txid: '12'.repeat(32), fee: 1, rawTx: '' } as never } })
  // This version is not on chain yet, so it must not be announced.
  await expect(announceVersion(paid)).rejects.toThrow('has not reached the chain')
  isThere = true
  expect(await announceVersion(paid)).toMatchObject({ n: 2, waiting: null })
  expect(facade.argsOf('wallet.inscribe')).toHaveLength(1)
  // This version may not be on chain, so it is not announced. It is forgotten when its payment turns out to be lost.
  const txid = '34'.repeat(32)
  facade.set({ wallet: { inscribe: new Failure('outcome-unknown', 'No answer.', { txid }) } })
  const unsure = await publishVersion({ ...site, waiting: null, at: 1 }, TEA)
  expect(unsure.waiting?.manifest).toBe(`${txid}_0`)
  facade.set({ wallet: { state: { ...sampleState(), unsent: [{ txid }] as never } } })
  expect(await announceVersion(unsure)).toMatchObject({ n: 1, waiting: null })
  expect(facade.argsOf('wallet.postSiteHead')).toHaveLength(2)
})

/** Sets up a wallet with this `inscribe`. Returns a function that reads the stored list of sites. */
function walletThatKeeps(
  inscribe: NonNullable<FacadeAnswers['wallet']>['inscribe'],
  varnokKept: NonNullable<FacadeAnswers['wallet']>['varnokKept'] = AWAY,
) {
  let kept: object[] = []
  const saveSites = (list: object[]): true => {
    kept = list
    return true
  }
  fakeFacade({ wallet: { siteOwner: OWNER, sitesList: () => kept as never, saveSites, inscribe, varnokKept } })
  return () => kept
}

test('two sites that are put up at once are both kept, each with its key', async () => {
  const kept = walletThatKeeps({ txid: 'ef'.repeat(32), outpoint: OUTPOINT, rawTx: '' })
  const sites = await Promise.all([
    publishSite('site', TEA, true),
    publishSite('site', { ...TEA, name: 'Tea again' }, true),
  ])
  expect(kept()).toEqual(sites)
  expect(sites.every(({ key }) => key)).toBe(true)
})

test('a site that was paid for as the app ended gets its place on chain once the chain knows it', async () => {
  const kept = walletThatKeeps(({ onSigned }) => {
    onSigned?.({ txid: TXID, rawTx: TX })
    return new Promise<never>(() => {})
  })
  void publishSite('site', TEA, false)
  await vi.waitFor(() => expect(localStorage.getItem('quenrix.sites.signed.v1')).toContain(TXID))
  let hex: string | null = null
  putBack = useRequest(async () => Response.json({ hex }))
  expect(await listOwnSites('site')).toMatchObject([{ name: 'Tea', entry: null }])
  hex = TX
  expect(await listOwnSites('site')).toMatchObject([{ name: 'Tea', entry: `${TXID}_0` }])
  expect([kept(), localStorage.getItem('quenrix.sites.signed.v1')]).toMatchObject([[{ entry: `${TXID}_0` }], '[]'])
})

test('a site that may have been paid for as the app ended is not paid for again', async () => {
  const last = { ...TEA, name: 'Last tea' }
  const inscribe = vi.fn(({ onSigned }: { onSigned?: OnSigned }) => {
    onSigned?.({ txid: TXID, rawTx: TX })
    return new Promise<never>(() => {})
  })
  walletThatKeeps(inscribe)
  void publishSite('site', last, true)
  await vi.waitFor(() => expect(localStorage.getItem('quenrix.sites.signed.v1')).toContain(TXID))
  vi.resetModules()
  const [sites, { useRequest: answerRequests }] = await Promise.all([
    import('./own-sites.ts'),
    import('#common/request.ts'),
  ])
  answerRequests(async () => new Response('', { status: 503 }))
  await expect(sites.publishSite('site', last, true)).rejects.toThrow('That payment may have gone out')
  answerRequests(async () => Response.json({ hex: TX }))
  await expect(sites.publishSite('site', last, true)).rejects.toThrow('Nothing was paid now')
  expect(inscribe).toHaveBeenCalledTimes(1)
})

test('a site that may not be on chain is noted as such before its list is copied to the network', async () => {
  const noted: (string | null)[] = []
  walletThatKeeps(new Failure('outcome-unknown', 'No answer.', { txid: TXID }), (_, text) => {
    // The app calls this without a text just before it copies the list to the network.
    if (!text) noted.push(localStorage.getItem('quenrix.sites.signed.v1'))
    return AWAY
  })
  await publishSite('site', { ...TEA, name: 'Doubtful tea' }, false)
  expect(noted).toEqual([expect.stringContaining(TXID)])
})

test('if two wallets begin the same site and the app ends each time, the first one sends its own bytes again', async () => {
  const asked: string[] = []
  let owner = OWNER
  let kept: object[] = []
  const press = async () => {
    vi.resetModules()
    const [sites, { useRequest: answerRequests }] = await Promise.all([
      import('./own-sites.ts'),
      import('#common/request.ts'),
    ])
    answerRequests(async () => new Response('', { status: 404 }))
    const before = asked.length
    void sites.publishSite('site', { ...TEA, name: 'Shared tea' }, true)
    await vi.waitFor(() => expect(asked).toHaveLength(before + 1))
  }
  fakeFacade({
    wallet: {
      siteOwner: () => owner,
      sitesList: () => kept as never,
      saveSites: (list) => {
        kept = list
        return true
      },
      varnokKept: AWAY,
      inscribe: ({ bytesBase64, onSigned }) => {
        asked.push(bytesBase64)
        onSigned?.({ txid: TXID, rawTx: TX })
        return new Promise<never>(() => {})
      },
    },
  })
  await press()
  owner = `03${'ef'.repeat(32)}`
  await press()
  owner = OWNER
  await press()
  expect([asked[2] === asked[0], asked[1] === asked[0]]).toEqual([true, false])
})

test.each([
  ['open', false],
  ['sealed', true],
])('a site still on its way when the app ended is put up again as the same bytes: %s', async (name, isSealed) => {
  const asked: string[] = []
  walletThatKeeps(({ bytesBase64, onSigned }) => {
    asked.push(bytesBase64)
    onSigned?.({ txid: TXID, rawTx: TX })
    return new Promise<never>(() => {})
  })
  void publishSite('site', { ...TEA, name }, isSealed)
  await vi.waitFor(() => expect(asked).toHaveLength(1))
  vi.resetModules()
  const [sites, { useRequest: answerRequests }] = await Promise.all([
    import('./own-sites.ts'),
    import('#common/request.ts'),
  ])
  answerRequests(async () => new Response('', { status: 404 }))
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 60_000)
  // The owner is in another time zone by now.
  vi.stubEnv('TZ', 'Pacific/Honolulu')
  void sites.publishSite('site', { ...TEA, name }, isSealed)
  await vi.waitFor(() => expect(asked).toHaveLength(2))
  clock.mockRestore()
  vi.unstubAllEnvs()
  expect(asked[1]).toBe(asked[0])
})

test('nothing is paid for a site whose key could not be saved', async () => {
  let kept: object[] = []
  const saveSites = (list: object[]) => {
    kept = list
    throw new Error('The device is full.')
  }
  const facade = fakeFacade({ wallet: { siteOwner: OWNER, sitesList: () => kept as never, saveSites } })
  await expect(publishSite('site', TEA, true)).rejects.toThrow('The device is full.')
  expect([facade.argsOf('wallet.inscribe'), kept.filter((one) => !('gone' in one))]).toEqual([[], []])
})

test('a paid site counts as put up and keeps its key, though its place on chain could not be saved', async () => {
  let kept: object[] = []
  let isFull = false
  const saveSites = (list: object[]): true => {
    kept = list
    if (isFull) throw new Error('The device is full.')
    return true
  }
  const inscribe = () => {
    isFull = true
    return { txid: 'ef'.repeat(32), outpoint: OUTPOINT, rawTx: '' }
  }
  fakeFacade({ wallet: { siteOwner: OWNER, sitesList: () => kept as never, saveSites, inscribe } })
  expect(await publishSite('site', TEA, true)).toMatchObject({ entry: OUTPOINT })
  expect(kept).toMatchObject([{ key: expect.any(String), entry: OUTPOINT }])
})

test('a sealed site keeps its key when nobody can say whether its payment went out', async () => {
  const kept = walletThatKeeps(({ onSigned }) => {
    onSigned?.({ txid: TXID, rawTx: TX })
    throw new TypeError('Load failed')
  })
  const told = await publishSite('site', TEA, true)
  expect(kept()).toMatchObject([{ name: 'Tea', key: expect.any(String), entry: `${TXID}_0` }])
  // The app does not show the address until the site is on the chain.
  putBack = useRequest(async () => new Response('', { status: 404 }))
  expect([told.entry, (await listOwnSites('site'))[0]?.entry]).toEqual([null, null])
  putBack()
  putBack = useRequest(async () => Response.json({ hex: TX }))
  expect(await listOwnSites('site')).toMatchObject([{ entry: `${TXID}_0` }])
})

test('a version that went out as the app ended is found, though the next try failed before it was paid', async () => {
  const site = { site: '56'.repeat(16), kind: 'site', name: 'Tea', key: null, entry: OUTPOINT, n: 1 } as const
  const own = { ...site, waiting: null, at: 1 }
  fakeFacade({
    wallet: {
      siteOwner: OWNER,
      siteHeadAddress: '1BoatSLRHtKNngkdXEeobR76b53LETtpyT',
      saveSites: true,
      sitesList: () => [own] as never,
      varnokKept: AWAY,
      inscribe: new Failure('short-of-coins', 'Not enough.'),
    },
  })
  localStorage.setItem('quenrix.sites.signed.v1', JSON.stringify([{ site: site.site, n: 2, outpoint: `${TXID}_0` }]))
  putBack = useRequest(async (url) => Response.json(url.includes('history') ? { result: [] } : []))
  await expect(publishVersion(own, TEA)).rejects.toThrow('Not enough.')
  putBack()
  putBack = useRequest(async () => Response.json({ hex: TX }))
  expect(await listOwnSites('site')).toMatchObject([{ waiting: { n: 2, manifest: `${TXID}_0` } }])
})

test('a new version of a site is refused before it is paid for if another wallet put the site up', async () => {
  const facade = fakeFacade({ wallet: { siteOwner: OWNER } })
  const site = { site: '78'.repeat(16), kind: 'site', name: 'Tea', key: null, entry: OUTPOINT, n: 1 } as const
  const others = { ...site, owner: `03${'cd'.repeat(32)}`, waiting: null, at: 1 }
  await expect(publishVersion(others, TEA)).rejects.toThrow('You put this site up with another wallet.')
  expect(facade.argsOf('wallet.inscribe')).toEqual([])
})

test('if the user switches wallets while the last version of a site is read, no new one is paid for', async () => {
  const site = {
    site: '34'.repeat(16),
    kind: 'site',
    name: 'Tea',
    key: null,
    entry: OUTPOINT,
    n: 1,
    owner: OWNER,
  } as const
  const facade = fakeFacade({ wallet: { siteOwner: OWNER, siteHeadAddress: '1BoatSLRHtKNngkdXEeobR76b53LETtpyT' } })
  putBack = useRequest(async () => {
    facade.set({ wallet: { siteOwner: `03${'ef'.repeat(32)}` } })
    return Response.json([])
  })
  await expect(publishVersion({ ...site, waiting: null, at: 1 }, TEA)).rejects.toThrow(
    'You put this site up with another wallet',
  )
  expect(facade.argsOf('wallet.inscribe')).toEqual([])
})
