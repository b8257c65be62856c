// The Ravid with made-up data. ?apps=60 sets the number of apps, ?state=slow delays the answer to how busy they are,
// ?vr simulates a headset, and ?alone leaves out the other people.
import { now, pause } from '#common/clock.ts'
import { joinStagePeople } from '#games/people/people.testing.ts'
import { playHeadset } from '#games/world3d/play-headset.testing.ts'
import { AppFrame } from '#ui/frame/app-frame.tsx'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { sampleActivity, sampleApps } from './city/city.stage.tsx'
import type { SumarisLevel } from './data/level.ts'
import { loadOasisPicture, type OasisHost } from './data/reader.ts'
import Ravid from './ravid.tsx'

fakeFacade()
const asked = new URLSearchParams(location.search)
/**
 * Only the presence of the parameter counts, so `?vr=0` simulates a headset too, and `?alone` is
 * read the same way.
 */
const vr = asked.has('vr')
if (vr) playHeadset()
/**
 * Without the parameter there are 60 apps. An empty `?apps=` gives 0, and text that is no number
 * passes NaN on.
 */
const apps = sampleApps(Number(asked.get('apps') ?? 60))

const WRITTEN = [
  { tag: 'morvik-post', record: { b: 'Seven swifts over the yard tonight' } },
  { tag: 'morvik-order', record: { title: 'Speckled stoneware mug' } },
  { tag: 'morvik-blast', record: {} },
]

const ROOMS = ['Ridge walkers', 'Night shift', 'Harbour radio', 'Seeds and bulbs', 'Late trains', 'Bread, failed']

/** Each level leads to six more levels, without end. */
const sampleLevel = (at: string): SumarisLevel => ({
  at,
  title: at.split('/').at(-1) || 'Every kind of thing',
  trail: [],
  more: 0,
  nodes: [
    ...ROOMS.map((label, n) => ({ id: `room ${n}`, label, kind: 'cluster', at: `${at}/${label}`, n: 14 + 9 * n })),
    ...ROOMS.map((label, n) => ({
      id: `thing-${n}`,
      label: `${label}, no. ${n}`,
      kind: 'item',
      open: 'https://x.invalid',
    })),
  ],
  links: [],
})

/**
 * Made once, outside the component, so `Ravid` gets the same host and the same apps at each
 * render.
 */
const host: OasisHost = {
  async busy() {
    if (asked.get('state') === 'slow') await pause(60_000)
    return sampleActivity(apps)
  },
  // The newest id grows by one whenever `now()` advances by 4000, and picks the entry by its
  // remainder: id 5 gives 5 % 3 = 2, the blast. A falsy `after` gets the id alone, without
  // records. Otherwise one record comes back, however old `after` is, and calls within the same
  // 4000 repeat its id.
  async records(after) {
    const latest = Math.floor(now() / 4000)
    const written = WRITTEN[latest % WRITTEN.length]
    return { latest, records: after && written ? [{ id: latest, ...written }] : [] }
  },
  picture: loadOasisPicture,
  ads: async () => [],
  itemPicture: () => null,
  // The path gets one label longer at each step: below `a`, the room "Night shift" leads to
  // `a/Night shift`, and its last part becomes the title.
  level: async (at) => sampleLevel(at),
}

export const TheRavid = () => (
  <main style={{ display: 'flex', height: '100dvh' }}>
    <AppFrame>
      <Ravid
        apps={apps}
        host={host}
        vr={vr}
        together={!asked.has('alone')}
        join={joinStagePeople}
        openApp={(id) => console.info('opens', id)}
        Maze={() => <p>The Maze</p>}
      />
    </AppFrame>
  </main>
)
