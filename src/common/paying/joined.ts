// Whoever leaves a payment that is still on its way, comes back and presses again means that payment: it is made once, and both
// presses hear how it ends. Who wants a second one presses again after that.
import { now } from '../clock.ts'
import { codeOf, isUnpaid } from '../errors.ts'
import { hearing as tillLock } from './hearing.ts'
import { isSameMoney, TypedSats } from './moved-price.ts'
import { isPastWish } from './same-wish.ts'

const isRecord = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null && [Object.prototype, null].includes(Object.getPrototypeOf(value))

const isList = (value: unknown): value is ArrayLike<unknown> => Array.isArray(value) || value instanceof Uint8Array

/** What somebody wants to hear meanwhile makes no other wish of it. */
const fieldsOf = (wish: Readonly<Record<string, unknown>>) =>
  Object.entries(wish).filter(([, value]) => value !== undefined && typeof value !== 'function')

/** Whether both ask for the same. A file is the same only as itself. */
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
  /** What makes two askings the same; their words, unless given. */
  wishOf?: (wish: Wish) => unknown
  /** What the later one is told; with `before`, the time when it was begun, unless given. */
  again?: (answer: Answer) => Answer
  /** Called when somebody asks. What it gives says at the end (without an answer: it failed) whether they are still there. */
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
 * The same work, which is not begun a second time while it runs: whoever asks for the same again is given that answer. One that
 * nobody heard is kept for them, unless it says that nothing was paid.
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
          // A lock ended it before anything was paid, and the wallet was open anew at this press.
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
