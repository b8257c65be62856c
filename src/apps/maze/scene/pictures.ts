// Loads the pictures for walls, floors and ceilings. The nearest ones are loaded first, four at a time.
import { loadPicture } from '#common/picture.ts'

const AT_ONCE = 4
/**
 * At the start, only pictures within this many cells of the player are loaded. The others wait until the sprites have
 * loaded.
 */
const NEAR = 6

interface Waiting {
  readonly name: string
  away: number
  readonly done: (picture: Promise<HTMLImageElement>) => void
}

const asked = new Map<string, Promise<HTMLImageElement>>()
const waiting: Waiting[] = []
let loading = 0
/** True until the sprites have loaded, or have taken too long. */
let isStarting = true

/**
 * Loads a picture, or returns the one that was loaded before. `away` is the distance from the player to the place where
 * it is needed, in cells.
 */
export function surfacePicture(name: string, away: number): Promise<HTMLImageElement> {
  const sooner = waiting.find((one) => one.name === name)
  if (sooner) sooner.away = Math.min(sooner.away, away)
  const known = asked.get(name)
  if (known) return known
  const picture = new Promise<HTMLImageElement>((done) => waiting.push({ name, away, done }))
  asked.set(name, picture)
  // If loading fails, it is tried again the next time that the picture is needed.
  picture.catch(() => asked.delete(name))
  queueMicrotask(loadNext)
  return picture
}

export function endStart(): void {
  isStarting = false
  loadNext()
}

function loadNext(): void {
  waiting.sort((a, b) => a.away - b.away)
  while (loading < AT_ONCE && waiting[0] && (!isStarting || waiting[0].away <= NEAR)) {
    const next = waiting.shift()
    if (!next) return
    loading++
    const picture = loadPicture(`./maze/biomes/${next.name}.png`)
    next.done(picture)
    const goOn = () => {
      loading--
      loadNext()
    }
    picture.then(goOn, goOn)
  }
}
