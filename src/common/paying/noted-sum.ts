import { allOf, as, count, MISFIT, record, type Shape } from '../shape.ts'

const Outputs = allOf(record({ satoshis: count }))

/** Reads a list of outputs, and returns how many satoshis they pay. */
export const outputsSum: Shape<number> = as(Outputs, (outputs) =>
  outputs.reduce((sum, { satoshis }) => sum + satoshis, 0),
)

/**
 * Reads the request of a noted payment, and returns how many satoshis it sends away. The note may have come with a
 * stranger's wallet file: compare this with what the user was told before you pay. A request with any other field does
 * not fit: it could send everything, or give the change to the stranger.
 */
export const requestSum: Shape<number> = (request) => {
  const { to: _, satoshis, extraOutputs = [], ...others } = Object(request)
  return Object.keys(others).length > 0 ? MISFIT : outputsSum([{ satoshis }].concat(extraOutputs))
}
