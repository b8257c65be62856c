// Multicall3, a contract with the same address on most EVM chains: it reads many other contracts in one call.

export const MULTICALL = '0xca11bde05977b3631167028862be2a173976ca11'

const WORD = 64
/** aggregate3((address,bool,bytes)[]) */
const AGGREGATE = '0x82ad56cb'
/** balanceOf(address) */
const BALANCE_OF = '70a08231'

const word = (value: number | bigint): string => value.toString(16).padStart(WORD, '0')
const addressWord = (address: string): string => address.slice(2).toLowerCase().padStart(WORD, '0')

/** The data of a call that reads what the owner holds of each token. If one token fails, the others still answer. */
export function balancesCall(tokens: readonly string[], owner: string): string {
  const question = (BALANCE_OF + addressWord(owner)).padEnd(2 * WORD, '0')
  const calls = tokens.map((token) => addressWord(token) + word(1) + word(0x60) + word(36) + question)
  const size = (calls[0]?.length ?? 0) / 2
  const places = calls.map((_, i) => word(calls.length * 32 + i * size))
  return [AGGREGATE, word(0x20), word(calls.length), ...places, ...calls].join('')
}

/** Reads the balances from the answer; null for a token that gave none. */
export function balancesIn(answer: unknown, count: number): (bigint | null)[] {
  const data = typeof answer === 'string' && /^0x([0-9a-f]{64})*$/i.test(answer) ? answer.slice(2) : ''
  /** The 32-byte number at a byte offset; null if it lies beyond the end. */
  const at = (place: number): bigint | null => {
    const digits = data.slice(place * 2, place * 2 + WORD)
    return digits.length === WORD ? BigInt(`0x${digits}`) : null
  }
  const list = Number(at(0) ?? Number.NaN) + 32
  return Array.from({ length: count }, (_, i) => {
    const row = list + Number(at(list + i * 32) ?? Number.NaN)
    const bytes = row + Number(at(row + 32) ?? Number.NaN)
    return at(row) === 1n && at(bytes) === 32n ? at(bytes + 32) : null
  })
}
