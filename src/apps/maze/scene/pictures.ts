// Loads the pictures of the maze's surfaces, the nearest first, four at a time. A loaded picture is kept while the app
// runs.
import { loadPicture } from '#common/picture.ts'

const AT_ONCE = 4
/** Pictures this near (in cells) don't wait for the sprites. */
const NEAR = 6

interface Waiting {
  readonly name: string
  away: number
  readonly done: (picture: Promise<HTMLImageElement>) => void
}

const asked = new Map<string, Promise<HTMLImageElement>>()
const waiting: Waiting[] = []
let loading = 0
/** True until the sprites are loaded, or take too long. Only the pictures of near surfaces load until then. */
let isStarting = true

/** The picture of a surface. `away`: how many cells from the player it is needed. */
export function surfacePicture(name: string, away: number): Promise<HTMLImageElement> {
  const sooner = waiting.find((one) => one.name === name)
  if (sooner) sooner.away = Math.min(sooner.away, away)
  const known = asked.get(name)
  if (known) return known
  const picture = new Promise<HTMLImageElement>((done) => waiting.push({ name, away, done }))
  asked.set(name, picture)
  // A picture that failed is asked for again the next time.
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
