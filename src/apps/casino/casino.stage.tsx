// The casino without a network, on the floor: ?at=3 on that one, ?sit=bj2 at the thing of that id, ?at=0 at its title;
// &chips=40 with so many dollars.
import { useEffect, useState } from 'react'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { AppFrame } from '#ui/frame/app-frame.tsx'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { setChips } from './chips/chips.ts'
import { FLOORS } from './floor/records.ts'
import { OpenCasino } from './open-casino.ts'
import { CasinoScreen } from './screen/screen.tsx'

const wanted = new URLSearchParams(location.search)

function openAt(): OpenCasino {
  const casino = new OpenCasino()
  const [sit, at] = [wanted.get('sit'), wanted.get('at')]
  if (at === '0') return casino
  const floor = FLOORS.find(({ n, things }) => (sit ? things.some(({ id }) => id === sit) : n === Number(at ?? 1)))
  const thing = floor?.things.find(({ id }) => id === sit)

  casino.place = 'floor'
  if (floor) casino.hall.enter(floor.n)
  if (thing?.spot) casino.hall.walker.place(thing.spot, 'up')
  if (thing) casino.activate(thing)
  return casino
}

export function GrandCasino() {
  const [ready, setReady] = useState(false)
  useEffect(() => {
    setHosts({ reader: 'https://reader.invalid' })
    answerRequests(async () => new Response('', { status: 503 }))
    // Without an identity the games stay as they are begun here.
    fakeFacade({ wallet: { identityAddress: new Error('Locked.'), signRecord: new Error('Locked.') } })
    setChips('guest', 10 * Number(wanted.get('chips') ?? 1284.5))
    setReady(true)
  }, [])
  return (
    <main style={{ display: 'flex', height: '100dvh' }}>
      <AppFrame>{ready && <CasinoScreen open={openAt} />}</AppFrame>
    </main>
  )
}
