// The moving wallpapers. Each is drawn on a transparent canvas, and `base` is the background behind it.

interface LiveWallEntry {
  id: string
  name: string
  /** Describes the wallpaper on its tile. */
  says: string
  /** A CSS background. */
  base: string
  /** The colour of the haze between the hills in front; without it, there are no hills. */
  mist?: string
}

export const LIVE_WALLS = [
  {
    id: 'stars',
    name: 'Starlight',
    says: 'stars that drift and twinkle, and now and then one that falls',
    base: 'radial-gradient(ellipse at 50% 120%, #1a1440, #05040c 70%)',
    mist: '#2b2560',
  },
  {
    id: 'aurora',
    name: 'Aurora',
    says: 'northern lights, breathing',
    base: '#060a14',
    mist: '#1b4458',
  },
  {
    id: 'sea',
    name: 'Deep sea',
    says: 'light from above, bubbles rising',
    base: 'radial-gradient(120% 80% at 50% -10%, #0e4a5e 0%, #072a3a 42%, #03121c 82%)',
  },
  {
    id: 'ember',
    name: 'Ember',
    says: 'sparks rising from a fire below',
    base: 'radial-gradient(90% 70% at 50% 116%, #d8582a 0%, #741e12 30%, #280a08 60%, #0c0505 86%)',
    mist: '#6a2414',
  },
  {
    id: 'chain',
    name: 'The chain',
    says: 'a burst for each thing the network writes to the chain, as it happens',
    base: 'radial-gradient(ellipse at 50% 30%, #1a1230, #07050d 78%)',
    mist: '#3b2a66',
  },
  {
    id: 'flat',
    name: 'Flat Earth',
    says: 'the world from above, the sun and the moon going round',
    base: 'radial-gradient(ellipse at 50% 50%, #0b1020, #04050b 75%)',
  },
] as const satisfies readonly LiveWallEntry[]

export type LiveWallId = (typeof LIVE_WALLS)[number]['id']

export const liveWall = (id: LiveWallId): LiveWallEntry | undefined => LIVE_WALLS.find((wall) => wall.id === id)

export const isLiveWall = (id: unknown): id is LiveWallId => LIVE_WALLS.some((wall) => wall.id === id)
