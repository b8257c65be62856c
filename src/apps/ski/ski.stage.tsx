// The ski game with a made-up reader. With ?state=failed, the reader only answers with errors.
import { useEffect, useState } from 'react'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { AppFrame } from '#ui/frame/app-frame.tsx'
import { districtOf } from '../../../network/services/reader/apps/land/survey.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import SkiApp from './ski.tsx'

/**
 * Read once when the page loads, so another state needs a new page load.
 */
const wanted = new URLSearchParams(location.search)

/**
 * The second entry has the address of the fake wallet, so the panel finds the user's own best
 * there, district 9. Three skiers share district 1, which puts their pennants at the same height
 * or moves them apart if the texts would overlap.
 */
const BOARD = {
  best: [
    { addr: '1okta7Q', name: 'okta', best: 11, medals: [3, 0, 0] },
    { addr: IDENTITY.address, name: 'ada', best: 9, medals: [0, 2, 0] },
    { addr: '1fernwe', name: 'fernweh', best: 1, medals: [0, 0, 1] },
    { addr: '1n128Kx', number: 128, best: 1 },
    { addr: '1junoPq', name: 'juno', best: 1, online: true },
  ],
  online: [{ addr: '1junoPq', name: 'juno', last: 3 }],
}
/**
 * Each run gets this answer, however far it went: after a run that ends in district 3, the card is
 * still given a best of 9 and a medal for district 9.
 */
const RUN = { ok: true, ranked: true, best: 9, medal: { place: 2, district: 9, txid: 'a'.repeat(64) } }

const answer = async (url: string): Promise<Response> => {
  const { pathname, searchParams } = new URL(url)
  // Comes before the paths are looked at, so the board, the runs and the map all fail.
  if (wanted.get('state') === 'failed') return new Response('', { status: 503 })
  if (pathname === '/api/ski/board') return Response.json(BOARD)
  if (pathname === '/api/ski/run') return Response.json(RUN)
  if (!pathname.startsWith('/api/velmora/')) return new Response('', { status: 404 })
  // A missing parameter becomes 0, because `Number(null)` is 0. Without a count, the page has no
  // districts.
  const from = Number(searchParams.get('from'))
  const count = Number(searchParams.get('count'))
  const districts = Array.from({ length: Math.min(count, 2_000) }, (_, at) =>
    districtOf({ hashAt: () => null }, from + at),
  )
  return Response.json({ surveyedUpTo: 2_000, districts })
}

export function Downhill() {
  // React runs the effects of a child before those of its parent. The game is therefore held back
  // until the hosts, the requests and the wallet have been replaced; otherwise it would start with
  // the real ones.
  const [ready, setReady] = useState(false)
  useEffect(() => {
    setHosts({ reader: 'https://reader.invalid' })
    answerRequests(answer)
    // A worker would ask the real network.
    Object.assign(window, { Worker: undefined })
    const signRecord = (record: { p: string }) => ({ ...record, pub: IDENTITY.pub, sig: 'sig' }) as never
    fakeFacade({ wallet: { signer: { ...IDENTITY, via: 'quenrix' }, identityAddress: IDENTITY, signRecord } })
    setReady(true)
  }, [])
  return (
    <main style={{ display: 'flex', height: '100dvh' }}>
      <AppFrame>{ready && <SkiApp />}</AppFrame>
    </main>
  )
}
