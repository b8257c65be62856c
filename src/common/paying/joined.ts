// Makes a payment only once if its payer leaves while it is on its way, comes back and presses again. Both presses mean
// the same payment, and both hear how it ends. A press after that pays a second time.
import { now } from '../clock.ts'
import { codeOf, isUnpaid } from '../errors.ts'
import { hearing as tillLock } from './hearing.ts'
import { isSameMoney, TypedSats } from './moved-price.ts'
import { isPastWish } from './same-wish.ts'

const isRecord = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null && [Object.prototype, null].includes(Object.getPrototypeOf(value))

const isList = (value: unknown): value is ArrayLike<unknown> => Array.isArray(value) || value instanceof Uint8Array

/** The fields that two wishes must share to be the same. Callbacks don't count. */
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
  /**
   * What the later caller hears. By default that is the same answer; if it is a record, it also gets `before`, the time
   * when the work began.
   */
  again?: (answer: Answer) => Answer
  /**
   * Called when somebody asks for the work. Once the work is over, the returned function tells whether they are still
   * there to hear of it. It gets the answer, or nothing if the work failed.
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
 * answer that nobody heard is kept for the next caller, for up to a day. A failure that proves that nothing was paid is
 * not kept.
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
          // A lock ended the work before anything was paid, but it came before this press. So start again.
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
