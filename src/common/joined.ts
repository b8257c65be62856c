// Whoever leaves a payment that is still on its way, comes back and presses again means that payment: it is made once, and both
// presses hear how it ends. Who wants a second one presses again after that.
import { now } from './clock.ts'
import { isSameMoney, TypedSats } from './moved-price.ts'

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
}

/** The same work, which is not begun a second time while it runs: whoever asks for the same again is given that answer. */
export function joined<Wish extends unknown[], Answer>(
  work: (...wish: Wish) => Promise<Answer>,
  { wishOf = (wish) => wish, again }: How<NoInfer<Wish>, NoInfer<Answer>> = {},
): (...wish: Wish) => Promise<Answer> {
  const running = new Set<{ wish: unknown; at: number; answer: Promise<Answer> }>()
  return (...asked) => {
    const wish = wishOf(asked)
    const before = [...running].find((one) => isSameWish(one.wish, wish))
    if (before)
      return before.answer.then(again ?? ((answer) => (isRecord(answer) ? { before: before.at, ...answer } : answer)))
    const one = { wish, at: now(), answer: work(...asked) }
    running.add(one)
    const end = () => running.delete(one)
    one.answer.then(end, end)
    return one.answer
  }
}
