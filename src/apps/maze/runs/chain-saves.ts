// Writes runs on chain and reads them back, so that a run saved on one device can go on on another.
import { deadline, unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { count, listOf, MISFIT, maybe, oneOf, type Read, record, type Shape, TXID, text } from '#common/shape.ts'
import { askReader, jsonPost, readAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetchOnce, SPONSOR_PATH } from '#reader/reader.ts'
import type { MazeKept } from '../world.ts'
import type { Keeping } from './keeping.ts'
import { MazeLifeShape, MazeRunShape } from './run.ts'
import type { Shelf } from './storage.ts'
import { mazeWallet } from './wallet.ts'

const TYPE = 'maze-save'
const LAST = 'maze.chainSave'
const ANSWER_MS = 30_000

/** Takes any object: its parts are checked when it is loaded. */
const Things: Shape<object> = (value) =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? value : MISFIT

const SaveShape = record({ v: oneOf(1), at: count, run: MazeRunShape, carry: Things, life: maybe(MazeLifeShape) })
export type MazeSave = Read<typeof SaveShape>

const Newest = record({ assertions: listOf(record({ txid: TXID, superseded_by: maybe(text) })) })
const Written = record({ assertion: record({ payload: SaveShape }) })

/**
 * A save on chain takes over only if it is newer than this time, at which the player's run was last saved before they
 * came in. What the maze saves while the chain is still answering doesn't change it. Infinity unless an answer is
 * missing.
 */
let waitsSince = Number.POSITIVE_INFINITY

/** The newest known save on chain, and the address that wrote it. */
interface Known {
  readonly address: string
  readonly txid: string
}

export class ChainSaves {
  private known: Known | null = null
  /** When the player's run was last saved before this visit. */
  private readonly savedAt: number
  /** The request for a newer run; null again if it failed. */
  private hearing: Promise<void> | null = null

  /** `onNewer` is called if the chain has a newer save than this device. That may take a while. */
  constructor(
    private readonly keeping: Pick<Keeping, 'save'>,
    private readonly kept: MazeKept,
    private readonly shelf: Shelf,
    private readonly onNewer: (save: MazeSave) => void,
  ) {
    this.savedAt = kept.run.savedAt
  }

  /** Reads the newest save on chain, and goes on with its run if it is newer. Does so only once, unless it failed. */
  hear(): Promise<void> {
    this.hearing ??= this.compare().catch((error) => {
      this.hearing = null
      throw error
    })
    return this.hearing
  }

  /** Asks the house to write the run on chain. It waits for the newest save first, so that it never writes over a newer run. */
  async write(): Promise<void> {
    await this.hear()
    this.keeping.save()
    await this.post()
  }

  private async compare(): Promise<void> {
    waitsSince = Math.min(waitsSince, this.savedAt)
    const since = waitsSince
    const save = await this.read()
    waitsSince = Number.POSITIVE_INFINITY
    if (save && save.at > since) this.onNewer(save)
  }

  private async read(): Promise<MazeSave | null> {
    const address = await addressOfUser()
    if (!address) return null
    const query = new URLSearchParams({ type: TYPE, author: address, limit: '5' })
    const { assertions } = await askReader(`/api/assertions?${query}`, Newest)
    const txid = assertions.find(({ superseded_by }) => !superseded_by)?.txid
    if (!txid) return null
    this.note({ address, txid })
    return (await askReader(`/api/assertion/${txid}`, Written)).assertion.payload
  }

  /**
   * Writes the run on chain. A save of another identity is never named as the parent, because that would link the two
   * identities.
   */
  private async post(): Promise<void> {
    const { run, carry, life } = this.kept
    const { signRecord } = mazeWallet()
    const address = await addressOfUser()
    if (!signRecord || !address) throw new Failure('invalid', 'nobody can sign it')
    const parent = this.known?.address === address ? this.known.txid : undefined
    const payload = await signRecord({
      p: 'morvik-assert',
      type: TYPE,
      ...(parent && { parent }),
      payload: { v: 1, at: run.savedAt, run, carry, life },
      t: unixNow(),
      app: 'quenrix-maze',
    })
    // Don't try a second host: it would write again what the first one has already written.
    const post = { ...jsonPost({ kind: 'post', payload }), signal: deadline(ANSWER_MS) }
    const answer = await readAnswer(await readerFetchOnce(SPONSOR_PATH, post))
    const { txid } = answer.body
    if (!answer.ok || typeof txid !== 'string' || !txid) throw refusalOf(answer, 'the house did not write it')
    this.note({ address, txid })
  }

  private note(known: Known): void {
    this.known = known
    this.shelf.setItem(LAST, known.txid)
  }
}

export const canSaveToChain = (): boolean => mazeWallet().signRecord !== undefined

const addressOfUser = async (): Promise<string | undefined> => (await mazeWallet().identityAddress?.())?.address
