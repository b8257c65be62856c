// The status bar at the widths of phones and computers, with most of its faces.
import { hudBarHeight } from './layout.ts'
import { StatusBar, type StatusBarState } from './status-bar.tsx'

/**
 * The base that each row of STATES changes. With `max` null, the ammo panel takes its limit from
 * the kind of ammunition.
 */
const WELL: StatusBarState = {
  health: 100,
  armor: 75,
  weapon: 'shotgun',
  ammo: 24,
  ammoKind: 'shells',
  max: null,
  face: 'face-rest',
  boosts: [
    { id: 'speed', left: 18 },
    { id: 'hazmat', left: 7 },
  ],
  key: 'red',
}

/**
 * Width and height are those of the whole view, not of the bar. A change replaces whole fields, so
 * an empty `boosts` removes both boosts of WELL.
 */
const STATES: readonly (readonly [width: number, height: number, change: Partial<StatusBarState>])[] = [
  [1600, 900, {}],
  [1000, 700, { weapon: 'launcher', ammo: 6, ammoKind: 'rounds', face: 'face-god', key: null }],
  [800, 600, { weapon: 'sword', ammo: null, ammoKind: null, face: 'face-grin', armor: 0, boosts: [] }],
  [412, 915, { boosts: [] }],
  [412, 915, { health: 36, face: 'face-hurt-2', weapon: 'minigun', ammo: 400, ammoKind: 'belt' }],
  [412, 915, { health: 0, face: 'face-dead', weapon: 'fists', ammo: null, ammoKind: null, armor: 0, boosts: [] }],
  [320, 560, { health: 70, face: 'face-ouch' }],
]

export const StatusBars = () => (
  <main>
    {STATES.map(([width, height, change]) => {
      // A view of 412 by 915 gives 0.14 * 412 = 57.68, so a bar 58 pixels high; 1600 by 900 stops
      // at 84.
      const size = hudBarHeight(width, height)
      return (
        <div key={JSON.stringify(change)} style={{ position: 'relative', width, height: size, margin: '8px 0' }}>
          <StatusBar state={{ ...WELL, ...change }} size={size} width={width} up onWeapon={() => {}} />
        </div>
      )
    })}
  </main>
)
