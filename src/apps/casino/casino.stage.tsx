// The casino without a network. ?at=3 starts on floor 3, ?at=0 at the title, ?sit=bj2 at the thing with that id.
// &chips=40 gives you $40 in chips, &people=8 adds eight people, &blocks=20 brings a block every 20 seconds.
// `window.casino` is the open casino. To meet others at a table, run `npm start`, then open this page with &as=ann, and
// in another window with &as=bob. &reader= takes the address of another network's reader.
import { useEffect, useState } from 'react'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { AppFrame } from '#ui/frame/app-frame.tsx'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { person } from '../../../test/person.ts'
import { setChips } from './chips/chips.ts'
import type { SharedTablePicture } from './draw/games/shared-blackjack.ts'
import { type Tile, walkGrid } from './floor/map.ts'
import { FLOORS, floorByNumber } from './floor/records.ts'
import { OpenCasino } from './open-casino.ts'
import { CasinoScreen } from './screen/screen.tsx'
import { Together } from './together/together.ts'

const wanted = new URLSearchParams(location.search)

/** Takes the player to a thing and uses it, as if they had walked there and pressed. */
function use(casino: OpenCasino, id: string): void {
  const floor = FLOORS.find(({ things }) => things.some((one) => one.id === id))
  const thing = floor?.things.find((one) => one.id === id)
  if (!floor || !thing?.spot) throw new Error(`Nobody can use ${id}.`)
  if (casino.place === 'game') casino.leave()
  casino.place = 'floor'
  casino.hall.enter(floor.n)
  casino.hall.walker.place(thing.spot, 'up')
  casino.activate(thing)
}

/** What tests use. */
export interface CasinoWindow {
  casino: OpenCasino
  useThing(id: string): void
  /** The shared table as it is drawn; null if the player is not there. */
  shared(): SharedTablePicture | null
}

function openAt(): OpenCasino {
  const casino = new OpenCasino()
  const sit = wanted.get('sit')
  const at = Number(wanted.get('at') ?? 1)
  if (sit) use(casino, sit)
  else if (at) {
    casino.place = 'floor'
    casino.hall.enter(at)
  }
  const shared = () => {
    const view = casino.house.play?.view
    return view instanceof Together ? view.picture(casino.now()) : null
  }
  Object.assign(window, { casino, useThing: (id: string) => use(casino, id), shared } satisfies CasinoWindow)
  return casino
}

const NAMES = ['Mara', 'Otto', 'June', 'Sol', '', 'Pavel', 'Ines', 'Wren']
const LINES = ['Dealer shows ten.', 'Is that seat free?', 'One more coin, and then we go and see the wheel!']

/** The people in a floor's room. Some stand, some walk on the spot, and every fourth one says something. */
function* roomEvents(floor: number): Generator<readonly [name: string, data: unknown]> {
  const grid = walkGrid(floorByNumber(floor))
  const free = grid.flatMap((row, y) => row.flatMap((isBlocked, x): Tile[] => (isBlocked ? [] : [[x, y]])))
  const people = Array.from({ length: Number(wanted.get('people') ?? 0) }, (_, at) => {
    const [x, y] = free[(at * 37 + 11) % free.length] ?? [14, 8]
    return { id: `p${at}`, x: x + 0.5, z: y + 0.75, name: NAMES[at % NAMES.length] || null, number: at * 77 }
  })
  yield ['you', { id: 'me', signed: true }]
  for (let turn = 0; ; turn++) {
    yield [
      'people',
      people.map(({ id, x, z, name, number }, at) => {
        const step = at % 3 ? 0 : 0.4 * (turn % 2)
        return [id, x + step, 0, z, at % 4, at % 3 ? 'stand' : 'walk', name, number]
      }),
    ]
    for (const [at, { id, name, number }] of people.entries())
      if (at % 4 === 0 && turn % 5 === 0) yield ['say', { id, name, number, text: LINES[(at / 4) % LINES.length] }]
  }
}

/** The newest blocks of a chain that grows by the clock. */
function headers() {
  const every = Number(wanted.get('blocks') ?? 600)
  const tip = 911_204 + Math.floor(performance.now() / 1000 / every)
  const time = Math.floor((Date.now() - (performance.now() % (every * 1000))) / 1000)
  return [0, 1, 2].map((back) => ({
    height: tip - back,
    hash: (tip - back).toString(16).padStart(64, '0'),
    time: time - back * every,
  }))
}

function answer(url: string): Response {
  const { pathname, searchParams } = new URL(url)
  if (pathname.endsWith('/block/headers')) return Response.json(headers())
  if (pathname !== '/api/chat/stream/world') return new Response('{}', { status: 503 })
  const events = roomEvents(Number(searchParams.get('room')?.replace('casino-', '')))
  const text = new TextEncoder()
  const body = new ReadableStream({
    async pull(stream) {
      const { value } = events.next()
      if (!value) return
      if (value[0] === 'people') await new Promise((done) => setTimeout(done, 800))
      stream.enqueue(text.encode(`event: ${value[0]}\ndata: ${JSON.stringify(value[1])}\n\n`))
    },
  })
  return new Response(body, { headers: { 'content-type': 'text/event-stream' } })
}

export function GrandCasino() {
  const [ready, setReady] = useState(false)
  useEffect(() => {
    const name = wanted.get('as')
    if (name) {
      const { pub, address, identityAddress, signRecord } = person(name)
      setHosts({ reader: wanted.get('reader') ?? 'http://127.0.0.1:4701/reader' })
      fakeFacade({ wallet: { signer: { pub, address, via: 'quenrix' }, identityAddress, signRecord } })
    } else {
      setHosts({ reader: 'https://reader.invalid' })
      answerRequests(async (url) => answer(url))
      // Without an identity the player stays a guest. A new identity would restart the game that `use` has opened.
      fakeFacade({ wallet: { identityAddress: new Error('Locked.'), signRecord: new Error('Locked.') } })
    }
    setChips(name ? person(name).address : 'guest', 10 * Number(wanted.get('chips') ?? 1284.5))
    setReady(true)
  }, [])
  return (
    <main style={{ display: 'flex', height: '100dvh' }}>
      <AppFrame>{ready && <CasinoScreen open={openAt} />}</AppFrame>
    </main>
  )
}
