// Claims the treasures of secret places. A claim is repeated until the reader has accepted or refused it.
import { unixNow } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { parseJson } from '#common/json.ts'
import { count, listOf, type Read, readAs, record, text } from '#common/shape.ts'
import { jsonPost, networkAnswerError, type ReaderAnswer, readerAnswer } from '#reader/answer.ts'
import type { MazePart, MazeWorld } from '../world.ts'
import { sendRunReport } from './reports.ts'
import type { Shelf } from './storage.ts'
import { mazeWallet } from './wallet.ts'

const PENDING = 'maze.treasurePending'
const MOST = 20
/** Stored claims are sent again this many seconds after the maze was opened, and then at this interval. */
const FIRST = 8
const AGAIN = 180

const Claim = record({ district: count, egg: text })
type Claim = Read<typeof Claim>
const Won = record({ name: text, n: count, supply: count })

export class Treasures implements MazePart {
  private retriesIn = FIRST

  constructor(
    private readonly world: MazeWorld,
    private readonly shelf: Shelf,
  ) {}

  step(dt: number): void {
    this.retriesIn -= dt
    if (this.retriesIn > 0) return
    this.retriesIn = AGAIN
    for (const claim of this.pending) void this.claim(claim, true)
  }

  /** Claims a treasure. With `isQuiet`, the player is only told if the claim succeeds. */
  async claim({ district, egg }: Claim, isQuiet = false): Promise<void> {
    const { signRecord } = mazeWallet()
    const { world } = this
    if (!signRecord) return
    this.keep({ district, egg }, true)
    await sendRunReport(world.kept.run, world.kept.life)
    let answer: ReaderAnswer
    try {
      const signed = await signRecord({ p: 'maze-treasure', district, egg, t: unixNow() })
      answer = await readerAnswer('/api/maze/treasure', { ...jsonPost(signed), first: true })
    } catch {
      // The claim is stored, and sent again later.
      return
    }
    const { ok, body } = answer
    const isBusy = !ok && (body.retry === true || networkAnswerError(answer).code === 'busy')
    // An empty answer is not from the reader, but perhaps from the login page of a Wi-Fi network.
    if (isBusy || Object.keys(body).length === 0) return this.refuse(body.error, isQuiet)
    this.keep({ district, egg }, false)
    if (!ok) return this.refuse(body.error, isQuiet)
    const won = readAs(Won, body)
    world.playAt('key', world.player.x, world.player.z)
    const what = won ? `The ${won.name}, ${won.n} of ${won.supply} from this alcove,` : 'What lay in this alcove'
    const room = `${hosts.socialSite.replace(/^https?:\/\//, '')}/treasures`
    world.say(`Treasure! ${what} is on its way to your wallet. It is in the Treasure Room at ${room}.`, 7_000)
  }

  private refuse(error: unknown, isQuiet: boolean): void {
    if (isQuiet || typeof error !== 'string' || !error) return
    this.world.say(`${error.charAt(0).toUpperCase()}${error.slice(1).replace(/\.$/, '')}.`, 5_000)
  }

  private get pending(): Claim[] {
    return readAs(listOf(Claim), parseJson(this.shelf.getItem(PENDING) ?? '')) ?? []
  }

  /**
   * Stores a claim until the reader has decided on it, so that a player who leaves in the meantime does not lose the
   * treasure.
   */
  private keep(claim: Claim, isOpen: boolean): void {
    const others = this.pending.filter(({ district, egg }) => district !== claim.district || egg !== claim.egg)
    this.shelf.setItem(PENDING, JSON.stringify([...others, ...(isOpen ? [claim] : [])].slice(-MOST)))
  }
}
