// Somebody who leaves while a payment is on its way, comes back and presses again means that same payment. It is made
// once, and both presses hear how it ends. To pay a second time, they press again after that.
import { now } from '../clock.ts'
import { codeOf, isUnpaid } from '../errors.ts'
import { hearing as tillLock } from './hearing.ts'
import { isSameMoney, TypedSats } from './moved-price.ts'
import { isPastWish } from './same-wish.ts'

const isRecord = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null && [Object.prototype, null].includes(Object.getPrototypeOf(value))

const isList = (value: unknown): value is ArrayLike<unknown> => Array.isArray(value) || value instanceof Uint8Array

/** Callbacks don't make it a different wish. */
const fieldsOf = (wish: Readonly<Record<string, unknown>>) =>
  Object.entries(wish).filter(([, value]) => value !== undefined && typeof value !== 'function')

/** Whether both ask for the same thing. A file is only ever the same as itself. */
function isSameWish(one: unknown, other: unknown): boolean {
  if (Object.is(one, other) || (typeof one === 'function' && typeof other === 'function')) return true
  if (one instanceof TypedSats && other instanceof TypedSats) return isSameMoney(one.satoshis, other.satoshis)
  if (one instanceof Map && other instanceof Map) return isSameWish([...one], [...other])
  if (isList(one) && isList(other))
    return one.length === other.length && Array.prototype.every.call(one, (value, at) => isSameWish(value, other[at]))
  if (!isRecord(one) || !isRecord(other)) return false
  const fields = fieldsOf(one)
  return fields.length === fieldsOf(other).length && fields.every(([name, value]) => isSameWish(value, other[name]))
}

interface How<Wish extends unknown[], Answer> {
  /** What makes two calls the same; by default, their arguments. */
  wishOf?: (wish: Wish) => unknown
  /** What the later caller hears; by default the same answer, plus `before`: the time when it was begun. */
  again?: (answer: Answer) => Answer
  /**
   * Called when somebody asks. At the end, the function it returns tells whether they are still there to hear it. It
   * gets the answer, or nothing if the work failed.
   */
  hearing?: () => (answer?: Answer) => boolean
}

interface Asked<Answer> {
  wish: unknown
  at: number
  answer: Promise<Answer>
  isHeard: (answer?: Answer) => boolean
  isOver?: true
}

/**
 * Keeps the same work from being started twice while it runs: whoever asks for the same again gets the same answer. An
 * answer that nobody heard is kept for them, unless it was a failure that proves nothing was paid.
 */
export function joined<Wish extends unknown[], Answer>(
  work: (...wish: Wish) => Promise<Answer>,
  { wishOf = (wish) => wish, again, hearing = () => () => true }: How<NoInfer<Wish>, NoInfer<Answer>> = {},
): (...wish: Wish) => Promise<Answer> {
  const known = new Set<Asked<Answer>>()
  const ask = (...asked: Wish): Promise<Answer> => {
    const wish = wishOf(asked)
    for (const one of known) if (one.isOver && isPastWish(one.at)) known.delete(one)
    const before = [...known].find((one) => isSameWish(one.wish, wish))
    if (before) {
      before.isHeard = hearing()
      const isStillThere = tillLock()
      if (before.isOver) known.delete(before)
      return before.answer.then(
        again ?? ((answer) => (isRecord(answer) ? { before: before.at, ...answer } : answer)),
        (error) => {
          // A lock ended it before anything was paid, but the wallet was open again at this press.
          if (codeOf(error) === 'locked' && isStillThere()) return ask(...asked)
          throw error
        },
      )
    }
    const one: Asked<Answer> = { wish, at: now(), answer: work(...asked), isHeard: hearing() }
    known.add(one)
    const end = (answer?: Answer) => {
      one.isOver = true
      if (one.isHeard(answer)) known.delete(one)
    }
    one.answer.then(end, (error) => (isUnpaid(error) ? known.delete(one) : end()))
    return one.answer
  }
  return ask
}
