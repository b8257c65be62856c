// Names the RUN tokens that the wallet holds, by following each back to where its class was deployed.
import { pick } from '#common/json.ts'
import { clipTo } from './clip.ts'
import { codeOf, type RunCode } from './code.ts'
import { combines, isCall, type JigSource, jigNumber, locationBefore, named, readLocation, sourceOf } from './made.ts'
import { type RunTx, readRunTx } from './read-tx.ts'

export interface Jig {
  /** Whether a transaction could not be read. Then another try may find out more. */
  readonly isPartial: boolean
  readonly location: string
  readonly app: string | null
  readonly code: RunCode | null
  readonly amount: number | null
  readonly label: string | null
}

const AMOUNT_STEPS = 16

/** Remembers answers, even while they are still being worked out, so that no question is worked out twice. */
function remembering<T>() {
  const answers = new Map<string, Promise<T>>()
  return (question: string, work: () => Promise<T>): Promise<T> => {
    const answer = answers.get(question) ?? work()
    answers.set(question, answer)
    return answer
  }
}

const nothingKnown = () => ({
  txs: remembering<RunTx | null>(),
  classes: remembering<string | null>(),
  areClasses: remembering<boolean>(),
  codes: remembering<RunCode | null>(),
})

const amountIn = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) && value >= 0 ? value : null

/** The label that a jig was given when it was made. */
function labelOf(source: JigSource): string | null {
  if (source.input !== null) return null
  const { action } = source
  const given = pick(action.data[action.op === 'NEW' ? 1 : 2], 0)
  return clipTo(80, pick(given, 'name')) ?? (isCall(action, 'mint') ? clipTo(80, given) : null)
}

/**
 * Reads jigs (RUN's tokens and other objects). Never throws: what it cannot find out is null. The number of steps back
 * in the chain is limited, so that the search ends even if transactions refer to each other in a circle.
 */
export class RunReader {
  readonly #rawTx: (txid: string) => Promise<string>
  readonly #maxSteps: number
  #known = nothingKnown()
  /** How many transactions could not be read. */
  #unread = 0
  #wasAllRead = true

  constructor(rawTx: (txid: string) => Promise<string>, maxSteps = 60) {
    this.#rawTx = rawTx
    this.#maxSteps = maxSteps
  }

  tx(txid: string): Promise<RunTx | null> {
    return this.#known.txs(txid, async () => {
      const raw = await this.#rawTx(txid).catch(() => null)
      if (raw === null) {
        this.#unread++
        this.#wasAllRead = false
        return null
      }
      try {
        return readRunTx(txid, raw)
      } catch {
        return null
      }
    })
  }

  /** Where the jig at a location comes from: an input of its transaction, or an action that made it. */
  async whose(location: string): Promise<JigSource | null> {
    const place = readLocation(location)
    const tx = place && (await this.tx(place.txid))
    return tx ? sourceOf(tx, place.vout) : null
  }

  /** The location of a jig's class. */
  classOf(location: string, steps = this.#maxSteps): Promise<string | null> {
    return this.#known.classes(`${location} ${steps}`, async () => {
      const source = steps > 0 ? await this.whose(location) : null
      if (!source) return null
      const { tx } = source
      if (source.input !== null) {
        const before = locationBefore(tx, source.input)
        return before && this.classOf(before, steps - 1)
      }
      const { action } = source
      if (action.op === 'DEPLOY') return location
      const n = jigNumber(action.data[0])
      const target = n === null ? null : named(tx, n)
      if (target === null || action.op === 'NEW') return target
      if (action.op !== 'CALL') return null
      if (isCall(action, 'mint') || (await this.isClass(target, steps - 1))) return target
      return (await this.readClass(tx, steps - 1)) ?? this.classOf(target, steps - 1)
    })
  }

  /** Whether a location holds a class. */
  isClass(location: string, steps = this.#maxSteps): Promise<boolean> {
    return this.#known.areClasses(`${location} ${steps}`, async () => {
      const source = steps > 0 ? await this.whose(location) : null
      if (!source) return false
      if (source.input === null) return source.action.op === 'DEPLOY'
      const before = locationBefore(source.tx, source.input)
      return before !== null && this.isClass(before, steps - 1)
    })
  }

  /**
   * The class that a transaction refers to; null if there are none or several. Base classes don't count: those that
   * extend no other, and those that another of the classes extends.
   */
  async readClass(tx: RunTx, steps = this.#maxSteps): Promise<string | null> {
    const read = await Promise.all(
      tx.ref.map(async (location) => ({
        location,
        code: (await this.isClass(location, steps)) ? await this.code(location, steps) : null,
      })),
    )
    const classes = read.filter(({ code }) => code?.name && code.parent)
    const parents = new Set(classes.map(({ code }) => code?.parent))
    const own = classes.filter(({ code }) => !parents.has(code?.name))
    return new Set(own.map(({ code }) => code?.origin)).size === 1 ? (own[0]?.location ?? null) : null
  }

  /** What the class at a location said about itself there. Later upgrades are not read. */
  code(location: string, steps = this.#maxSteps): Promise<RunCode | null> {
    return this.#known.codes(`${location} ${steps}`, async () => {
      const source = steps > 0 ? await this.whose(location) : null
      if (!source) return null
      const { tx, input } = source
      if (input === null) {
        const { action, nth } = source
        return action.op === 'DEPLOY' ? codeOf(location, action.data[2 * nth], action.data[2 * nth + 1], tx.b) : null
      }
      const before = locationBefore(tx, input)
      const code = before === null ? null : await this.code(before, steps - 1)
      const upgrade = tx.exec.find(({ op, data }) => op === 'UPGRADE' && jigNumber(data[0]) === input)
      return upgrade ? codeOf(code?.origin ?? location, upgrade.data[1], upgrade.data[2], tx.b) : code
    })
  }

  /** How much a token output holds, in the token's smallest unit; null if that cannot be found out. */
  async amountOf(location: string, steps = AMOUNT_STEPS): Promise<number | null> {
    const source = steps > 0 ? await this.whose(location) : null
    if (!source) return null
    const { tx } = source
    const before = async (input: number) => {
      const held = combines(tx) ? null : locationBefore(tx, input)
      return held === null ? null : this.amountOf(held, steps - 1)
    }
    if (source.input === null) {
      const { action } = source
      if (isCall(action, 'mint')) return amountIn(pick(action.data[2], 0))
      if (!isCall(action, 'send')) return null
      const sent = amountIn(pick(action.data[2], 1))
      const target = jigNumber(action.data[0])
      return sent ?? (target !== null && target < tx.in ? before(target) : null)
    }
    const held = await before(source.input)
    if (held === null) return null
    const calls = tx.exec.filter(({ op, data }) => op === 'CALL' && jigNumber(data[0]) === source.input)
    const spent = calls.map((call) => (isCall(call, 'send') ? amountIn(pick(call.data[2], 1)) : null))
    const left = spent.reduce<number | null>((rest, n) => (rest === null || n === null ? null : rest - n), held)
    return left !== null && left >= 0 ? left : null
  }

  /** Finds out the class, amount and label of a token or other object in the wallet. */
  async jig(location: string): Promise<Jig> {
    // If a transaction could not be read for an earlier jig, forget all answers, so that it is read again.
    if (!this.#wasAllRead) this.#known = nothingKnown()
    this.#wasAllRead = true
    const unread = this.#unread
    const source = await this.whose(location)
    const holder = source && (await this.classOf(location))
    const code = holder === null ? null : await this.code(holder)
    const amount = code?.fungible ? await this.amountOf(location) : null
    const label = source && labelOf(source)
    return { location, app: source?.tx.app ?? null, code, amount, label, isPartial: this.#unread > unread }
  }
}
