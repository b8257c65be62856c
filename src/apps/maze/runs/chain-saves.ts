// Saves runs on chain, and reads them back. This way, a run can be continued on another device.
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

/** Accepts any object. Its contents are checked later, when it is loaded. */
const Things: Shape<object> = (value) =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? value : MISFIT

const SaveShape = record({ v: oneOf(1), at: count, run: MazeRunShape, carry: Things, life: maybe(MazeLifeShape) })
export type MazeSave = Read<typeof SaveShape>

const Newest = record({ assertions: listOf(record({ txid: TXID, superseded_by: maybe(text) })) })
const Written = record({ assertion: record({ payload: SaveShape }) })

/**
 * The time of the last save on the device before the chain was asked. Only a newer save on chain is used. If a request
 * fails, the next one keeps this time, because the device may have saved again by then. Infinity after an answer.
 */
let waitsSince = Number.POSITIVE_INFINITY

/** The newest known save on chain, and the address that wrote it. */
interface Known {
  readonly address: string
  readonly txid: string
}

export class ChainSaves {
  private known: Known | null = null
  /** When the run was last saved on the device before this visit. */
  private readonly savedAt: number
  /** The current or finished request for a newer save; null before the first one, and after one that failed. */
  private hearing: Promise<void> | null = null

  /** `onNewer` is called when the chain turns out to have a newer save than the device. */
  constructor(
    private readonly keeping: Pick<Keeping, 'save'>,
    private readonly kept: MazeKept,
    private readonly shelf: Shelf,
    private readonly onNewer: (save: MazeSave) => void,
  ) {
    this.savedAt = kept.run.savedAt
  }

  /** Looks for a newer save on chain, and continues its run. Does so only once, unless it fails. */
  hear(): Promise<void> {
    this.hearing ??= this.compare().catch((error) => {
      this.hearing = null
      throw error
    })
    return this.hearing
  }

  /** Saves the run on the device, then on chain. Throws if `hear` fails, because a newer save could be replaced. */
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
   * Writes the run on chain. The new save names the previous one as its parent only if the same identity wrote both.
   * Otherwise, the two identities could be linked.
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
    // Don't try a second host, because the first one may have written the save already.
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
