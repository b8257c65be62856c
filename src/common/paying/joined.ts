// Keeps users from paying twice. Somebody may press "Pay", leave the screen, come back and press again while the first
// payment is still on its way. Both presses then share one payment and its outcome. Once the user has seen the outcome,
// another press pays a second time.
import { now } from '../clock.ts'
import { codeOf, isUnpaid } from '../errors.ts'
import { hearing as tillLock } from './hearing.ts'
import { isSameTyped, TypedSats } from './moved-price.ts'
import { isPastWish } from './same-wish.ts'

const isRecord = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null && [Object.prototype, null].includes(Object.getPrototypeOf(value))

const isList = (value: unknown): value is ArrayLike<unknown> => Array.isArray(value) || value instanceof Uint8Array

/** Returns the fields by which two requests are compared. Callbacks are left out. */
const fieldsOf = (wish: Readonly<Record<string, unknown>>) =>
  Object.entries(wish).filter(([, value]) => value !== undefined && typeof value !== 'function')

/** Whether two calls ask for the same thing. Two `File` objects with the same contents count as different. */
function isSameWish(one: unknown, other: unknown): boolean {
  if (Object.is(one, other) || (typeof one === 'function' && typeof other === 'function')) return true
  if (one instanceof TypedSats && other instanceof TypedSats) return isSameTyped(one, other)
  if (one instanceof Map && other instanceof Map) return isSameWish([...one], [...other])
  if (isList(one) && isList(other))
    return one.length === other.length && Array.prototype.every.call(one, (value, at) => isSameWish(value, other[at]))
  if (!isRecord(one) || !isRecord(other)) return false
  const fields = fieldsOf(one)
  return fields.length === fieldsOf(other).length && fields.every(([name, value]) => isSameWish(value, other[name]))
}

interface How<Wish extends unknown[], Answer> {
  /** Returns what two calls must have in common to count as the same. By default, that is all their arguments. */
  wishOf?: (wish: Wish) => unknown
  /**
   * Makes the second caller's answer from the first caller's. By default, both get the same answer, but if it is a
   * record, the second caller's also has `before`: the time when the work began.
   */
  again?: (answer: Answer) => Answer
  /**
   * Called when somebody asks for the work. Returns a function that tells, at the end of the work, whether the caller
   * is still there. That function gets the answer, or nothing after a failure. It is not called if the failure proves
   * that nothing was paid.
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
 * Wraps `work` so that it never runs twice at the same time for the same request: the second caller gets the answer of
 * the first run. If the first caller has left before the end, the answer is kept for up to a day, for the next caller
 * with the same request. So is a failure, unless it proves that nothing was paid.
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
          // The first try ended unpaid when the wallet was locked. That was before this press, so start again.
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
