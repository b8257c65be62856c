// The land with made-up data. ?look=grid draws squares, ?open=96 opens a district, ?layers=land,skarn chooses the
// layers, ?districts=900000 sets the number of districts, ?founder gives the user a founders' seat, ?price announces a
// new price, and with ?state=failed the reader only answers with errors.
import { useEffect, useState } from 'react'
import { later, unixNow } from '#common/clock.ts'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { cellDistrict } from '#games/land/cells.ts'
import { AppFrame } from '#ui/frame/app-frame.tsx'
import { districtOf } from '../../../network/services/reader/apps/land/survey.ts'
import { type FacadeAnswers, type FakeFacade, fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, sampleState } from '../../../test/samples.ts'
import { LAYERS } from './data/settings.ts'
import Land from './land.tsx'

const wanted = new URLSearchParams(location.search)
const open = wanted.get('open')
const at = open === null ? null : { place: open }
const MANY = Number(wanted.get('districts') ?? 2_000)
const NO_CHAIN = { hashAt: () => null }

const around = (x: number, y: number, reach: number): number[] =>
  Array.from({ length: (2 * reach + 1) ** 2 }, (_, at) => {
    const side = 2 * reach + 1
    return cellDistrict(x - reach + (at % side), y - reach + Math.floor(at / side))
  })

const MINE = [24, 25, 48, 49, 50, 80, 81, 82, 122]
const HELD = around(-1, 1, 4).concat(around(4, -1, 2))
const PRICES = [45_000, 250_000, 9_000, 1_200_000, 12_000_000, 250_000]

const person = (name: string, number: number) => ({ addr: `1${name}`, name, number })
const FERNWEH = person('fernweh', 203)
const OKTA = person('okta', 1204)
const runners = [
  { ...FERNWEH, district: 96, online: true, furthest: 412 },
  { ...OKTA, district: cellDistrict(3, 2), online: true, furthest: 208 },
  { addr: '1Stranger', number: 128, district: cellDistrict(0, -2), furthest: 96 },
]
const flag = { field: 'hoist', colors: ['#4fa3e0', '#ffffff', '#14213d'], emblem: 'star' }
const nation = { name: 'Saltmarsh', color: '#7f9cf5', flag, capital: `${cellDistrict(-4, 5)}.0` }
const realm = around(-4, 5, 1)

const page = (query: URLSearchParams, isShort: boolean) => {
  const from = Number(query.get('from'))
  const length = Math.max(0, Math.min(Number(query.get('count')), MANY - from))
  return Array.from({ length }, (_, at) => districtOf(NO_CHAIN, from + at, isShort))
}

const ANSWERS: Readonly<Record<string, (query: URLSearchParams) => object>> = {
  '/api/velmora/survey': (query) => ({ surveyedUpTo: MANY, districts: page(query, query.has('lite')) }),
  '/api/velmora/map': (query) => ({ districts: page(query, false) }),
  '/api/velmora/founded-map': (query) => ({
    districts: [...new Set([...HELD, ...MINE])]
      .filter((height) => Math.floor(height / 5_000) * 5_000 === Number(query.get('from')))
      .map((height) => {
        const { parcels } = districtOf(NO_CHAIN, height)
        const mine = MINE.includes(height) ? parcels : 0
        return [height, mine || Math.ceil(parcels / (1 + (height % 3))), mine]
      }),
  }),
  '/api/velmora/forsale': () => ({
    deeds: PRICES.map((price, at) => {
      const height = HELD[11 * at + 3] ?? 0
      const lock = { seller: '1fernweh', outpoint: `${'a'.repeat(64)}_0`, since: unixNow() }
      return { parcel: `${height}.0`, height, idx: 0, price, ...lock }
    }),
  }),
  '/api/vivevizu/nations': () => ({
    nations: [{ ...FERNWEH, nation, seats: realm, lands: realm.map((height) => [height, 3]) }],
  }),
  '/api/maze/board': () => ({ current: runners, online: [] }),
  '/api/maze/skulls': () => ({ skulls: [{ ...OKTA, district: 31, t: unixNow() - 100, message: 'One more door.' }] }),
  '/api/ski/board': () => ({ best: [{ ...OKTA, best: 140 }], online: [] }),
  ...(wanted.has('price') && {
    '/api/velmora/price': () => ({
      tier: { name: 'nickel', usd: 0.05 },
      tiers: [0, 0.01, 0.05].map((usd, at) => ({ usd, from: Date.UTC(2026, 2 * at, 2 + at) / 1_000 })),
    }),
  }),
  '/v1/bsv/main/chain/info': () => ({ blocks: MANY + 2 }),
}

const holderOf = (height: number, index: number): string | null => {
  if (MINE.includes(height)) return IDENTITY.address
  return HELD.includes(height) && index < 9 ? '1Kx9pQ7dFernweh' : null
}
const plot = (parcel: string) => ({
  priceSats: 200_000,
  priceUsd: 0.05,
  payTo: '1House',
  district: { height: 1 },
  free: wanted.has('founder'),
  founder: null,
  standing: [{ kind: 'inn' }, { kind: 'inn' }],
  history: [1, 2],
  lease: null,
  parcel,
})
const own = () =>
  MINE.flatMap((height) =>
    Array.from({ length: 3 }, (_, index) => ({
      parcel: `${height}.${index}`,
      height,
      card: height === 50 ? null : `${'c'.repeat(64)}_0`,
      outpoint: height === 50 ? null : `${'c'.repeat(62)}${String(index).padStart(2, '0')}_${height}`,
    })),
  )

const answer = async (url: string): Promise<Response> => {
  const { pathname, searchParams } = new URL(url)
  const district = /^\/api\/velmora\/district\/(\d+)$/.exec(pathname)?.[1]
  if (wanted.get('state') === 'failed') return Response.json({ error: 'The survey rests.' }, { status: 503 })
  if (district) return Response.json(districtOf(NO_CHAIN, Number(district)))
  const parcels = /^\/api\/velmora\/parcels\/(\d+)$/.exec(pathname)?.[1]
  if (parcels) {
    const height = Number(parcels)
    const rows = Array.from({ length: districtOf(NO_CHAIN, height).parcels }, (_, index) => ({
      parcel: `${height}.${index}`,
      structure: index === 0 ? 'seat' : 'plot',
      founder: holderOf(height, index),
    }))
    return Response.json({ parcels: rows })
  }
  if (pathname.startsWith('/api/velmora/parcel/')) return Response.json(plot(pathname.slice(20)))
  if (pathname.startsWith('/api/velmora/founded/')) return Response.json({ deeds: own() })
  const said = ANSWERS[pathname]
  return said ? Response.json(said(searchParams)) : new Response('', { status: 404 })
}

/** With ?pay=slow a payment never ends, with ?pay=short there is too little money; otherwise all goes well. */
const paying: FacadeAnswers['wallet'] = {
  state: { ...sampleState(), spendableSatoshis: wanted.get('pay') === 'short' ? 20_500 : 500_000_000 },
  foundParcel: (parcel) =>
    wanted.get('pay') === 'slow' ? new Promise(() => {}) : { record: 'a'.repeat(64), parcel, paid: 200_000 },
  foundParcels: (parcels) => {
    const said = `Inscribing ${parcels.length} deed cards in 1 transaction`
    const step = { phase: 'land', stage: 'cards', done: 0, total: parcels.length, said } as const
    later(0, () => facade?.tell('onProgress', step))
    if (wanted.get('pay') === 'slow') return new Promise(() => {})
    const cards = { drawn: parcels, waiting: [], missing: [], failed: [], txids: [], fee: 0 }
    return {
      founded: parcels,
      skipped: [],
      waiting: [],
      failed: [],
      txids: [],
      fee: 100,
      paid: 200_000 * parcels.length,
      cards,
    }
  },
}
let facade: FakeFacade | null = null

export function Velmora() {
  const [ready, setReady] = useState(false)
  useEffect(() => {
    setHosts({ reader: 'https://reader.invalid', explorer: 'https://explorer.invalid' })
    answerRequests(answer)
    // Turn workers off, because one of them would ask the real network.
    Object.assign(window, { Worker: undefined })
    facade = fakeFacade({ wallet: { signer: { ...IDENTITY, via: 'quenrix' }, identityAddress: IDENTITY, ...paying } })
    const layers = wanted.get('layers')?.split(',') ?? ['land', 'world', 'ski']
    localStorage.setItem(
      'velmora.layers',
      JSON.stringify(Object.fromEntries(LAYERS.map((on) => [on, layers.includes(on)]))),
    )
    localStorage.setItem('velmora.look', wanted.get('look') ?? 'sat')
    setReady(true)
  }, [])
  return (
    <main style={{ display: 'flex', height: '100dvh' }}>
      <AppFrame>{ready && <Land at={at} />}</AppFrame>
    </main>
  )
}
