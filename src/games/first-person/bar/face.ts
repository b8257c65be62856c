// The face in the status bar: it shows harm and joy, and looks about while all is well.

export interface FaceState {
  /** Seconds left of wincing. */
  ouch: number
  /** Seconds left of grinning. */
  grin: number
  /** The name of the face that is shown while nothing happens. */
  look: string
  /** Seconds until `look` changes. */
  wait: number
}

const OUCH_SECONDS = 0.45
const GRIN_SECONDS = 1.6

export const newFaceState = (): FaceState => ({ ouch: 0, grin: 0, look: 'face-rest', wait: 2 })

/** Call this when the player is hurt. */
export function faceOuch(face: FaceState): void {
  face.ouch = OUCH_SECONDS
}

/** Call this when something good has happened: a new weapon, a knockout. */
export function faceGrin(face: FaceState): void {
  face.grin = GRIN_SECONDS
}

interface FacedPlayer {
  readonly health: number
  readonly dead?: boolean
  /** Whether nothing can hurt the player now. */
  readonly god?: boolean
}

/** Returns the name of the face to show. Call this once a frame. */
export function hudFaceFor(
  face: FaceState,
  dt: number,
  { health, dead = false, god = false }: FacedPlayer,
  random: () => number = Math.random,
): string {
  face.ouch = Math.max(0, face.ouch - dt)
  face.grin = Math.max(0, face.grin - dt)
  if (dead || health <= 0) return 'face-dead'
  if (god) return 'face-god'
  if (face.ouch > 0) return 'face-ouch'
  if (face.grin > 0) return 'face-grin'
  if (health < 25) return 'face-hurt-3'
  if (health < 50) return 'face-hurt-2'
  if (health < 75) return 'face-hurt-1'
  face.wait -= dt
  if (face.wait <= 0) glance(face, random)
  return face.look
}

function glance(face: FaceState, random: () => number): void {
  if (face.look !== 'face-rest') {
    face.look = 'face-rest'
    face.wait = 1.8 + 2.5 * random()
    return
  }
  const where = random()
  face.look = where < 0.4 ? 'face-glance-left' : where < 0.8 ? 'face-glance-right' : 'face-rest-2'
  face.wait = 0.5 + 0.5 * random()
}
