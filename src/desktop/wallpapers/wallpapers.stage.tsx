// Shows the moving wallpapers. ?show=Wallpaper&id=sea shows one alone; without an id, it shows dusk, which stands
// still. ?show=Wallpapers shows the tiles on which the user chooses one.
import { useRequest as answerRequests } from '#common/request.ts'
import { isLiveWall, LIVE_WALLS, liveWall } from '#ui/look/live-walls.ts'
import { Land } from './land/land.tsx'
import { LiveWall } from './live-wall.tsx'

/**
 * 'morvik-blast' stands here twice, so it gets about two of every seven records. The step of 5
 * below visits all seven entries before it repeats.
 */
const KINDS = ['morvik-blast', 'morvik-chat', 'varnok-sealed', 'morvik-vote', 'maze-run', 'morvik-post', 'morvik-blast']

/** An hour of the network. */
const RECORDS = Array.from({ length: 300 }, (_, i) => ({
  id: i + 1,
  seen: 1_790_000_000 + i * 12 + (i % 7) * 3,
  tag: i % 23 === 5 ? 'map:morvik-handle' : KINDS[(i * 5) % KINDS.length],
  record: {},
}))

// Every request gets the same 300 records, whatever it asks for. They are not quite in order of
// time: record 7 is seen 90 seconds after the start, record 8 after 84.
answerRequests(async () => Response.json({ records: RECORDS }))

/**
 * An unknown id counts as none. The window's width is read only while rendering, so a later resize
 * does not change the layout by itself.
 */
export function Wallpaper() {
  const id = new URLSearchParams(location.search).get('id')
  const wall = isLiveWall(id) ? id : null
  const isPhone = window.innerWidth < 700
  return (
    <main style={{ position: 'relative', height: '100dvh', background: wall ? liveWall(wall)?.base : 'var(--desk)' }}>
      {wall && <LiveWall id={wall} />}
      <Land wall={wall} floor={isPhone ? 108 : 34} seat={isPhone ? 0.7 : 0.6} vyk="asleep" />
    </main>
  )
}

/**
 * The renderer clears its canvas to transparent, so each tile's base colour shows behind the
 * light.
 */
export function Wallpapers() {
  return (
    <main
      style={{ display: 'grid', gridTemplateColumns: 'repeat(auto-fill, minmax(150px, 1fr))', gap: 16, padding: 16 }}
    >
      <h1 style={{ gridColumn: '1 / -1' }}>Moving wallpapers</h1>
      {LIVE_WALLS.map(({ id, name, says, base }) => (
        <figure key={id}>
          <div style={{ position: 'relative', height: 84, borderRadius: 10, overflow: 'hidden', background: base }}>
            <LiveWall id={id} sample />
          </div>
          <figcaption>
            <b>{name}</b>
            <br />
            {says}
          </figcaption>
        </figure>
      ))}
    </main>
  )
}
