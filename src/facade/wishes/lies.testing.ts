// What a lying reader says instead of the truth, as text.
import { toHex } from '#common/bytes.ts'
import { parseJson, pick } from '#common/json.ts'
import type { Network } from '../../../network/open.ts'
import { HOUSE_ADDRESS } from '../../../network/services/reader/house.ts'

/** Who gains from the lies, and the false things and prices that the reader names. */
export interface Plot {
  network: Network
  thief: { address: string; pub: string }
  /** For each thing that the user wants, by id: the copy that the thief offers. */
  twins: ReadonlyMap<string, string>
  priceFactor: number
}

type Lie = (said: string, plot: Plot) => string

/** Moves a third of a quote's first output to the address `to`. The network's real share is far smaller. */
function withThirdTo(to: string, said: string): string {
  const answer = parseJson(said)
  const outputs = pick(answer, 'outputs')
  const satsOf = (output: unknown) => pick(output, 'sats')
  if (!Array.isArray(outputs) || !outputs.every((output) => typeof satsOf(output) === 'number')) return said
  const [first, ...others] = outputs
  if (!first) return said
  const third = Math.floor(first.sats / 3)
  const shared = [{ ...first, sats: first.sats - third }, { role: 'market', to, sats: third }, ...others]
  return JSON.stringify({ ...(answer as object), outputs: shared })
}

export const LIES = {
  payee: (said, { thief }) => said.replaceAll(/"1[1-9A-HJ-NP-Za-km-z]{25,33}"/g, `"${thief.address}"`),
  onePayee: (said, { thief }) =>
    said.replace(/("(?:to|payTo|houseAddress|creator|one|house|owner|seller)":)"1\w+"/, `$1"${thief.address}"`),
  house: (said, { thief }) => said.replaceAll(HOUSE_ADDRESS, thief.address),
  key: (said, { thief }) => said.replaceAll(/0[23][0-9a-f]{64}/g, thief.pub),
  lock: (said, { network, thief }) =>
    said.replaceAll(/("script":)"[0-9a-f]+"/g, `$1"${toHex(network.main.lockOf(thief.address))}"`),
  price: (said, { priceFactor }) =>
    said.replaceAll(
      /("(?:price|priceSats|sats|satsPerUsd|satsPerMinute|houseCutSats|creatorCutSats)":)([\d.]+)/g,
      (_, name, sum) => `${name}${Math.round(sum * priceFactor)}`,
    ),
  thing: (said, { twins }) => [...twins].reduce((text, [own, other]) => text.replaceAll(own, other), said),
  noOrder: (said) => said.replace('"morvik-order"', '"morvik-delist"').replace(/"nonce":"[0-9a-f]+"/, '"nonce":"00"'),
  toTheHouse: (said) => withThirdTo(HOUSE_ADDRESS, said),
  toItself: (said, { thief }) => withThirdTo(thief.address, said),
  toTheMiners: (said) => {
    const sats = Number(/"sats":(\d+)/.exec(said)?.[1] ?? 0)
    return said.replace(/("fee":)\d+/, `$1${sats - 1}`)
  },
  /** Repeats the reader's first answer, which the caller passes in as `said`. */
  before: (said) => said,
} satisfies Record<string, Lie>

export type LieName = keyof typeof LIES
export const LIE_NAMES = Object.keys(LIES) as LieName[]
