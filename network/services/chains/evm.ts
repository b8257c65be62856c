// HyperEVM and Ethereum.
import { MULTICALL } from '#chains/evm/multicall.ts'
import { pick } from '#common/json.ts'
import { BASE_FEE, type EvmLedger, TIP } from '../../chains/evm.ts'
import type { Service } from '../../service.ts'
import { type Methods, rpcRoutes } from './json-rpc.ts'

const hex = (value: bigint): string => `0x${value.toString(16)}`

/** The result of reading a contract: a token's balance, or nothing where there is no contract. */
function read(ledger: EvmLedger, call: unknown): string {
  // Each call inside a multicall comes back to this function through `readMany`.
  if (pick(call, 'to') === MULTICALL) return readMany(ledger, String(pick(call, 'data')))
  // The balance question is a selector of 4 bytes, then 12 zero bytes, then the holder's 20 bytes.
  // The `0` before `{24}` belongs to that padding, not to the selector.
  const holder = /^0x70a082310{24}([0-9a-f]{40})$/i.exec(String(pick(call, 'data')))?.[1]
  if (!holder || !ledger.isToken(String(pick(call, 'to')))) return '0x'
  return `0x${ledger.token.balance(`0x${holder}`).toString(16).padStart(64, '0')}`
}

const word = (value: number): string => value.toString(16).padStart(64, '0')

/** Multicall's answer: whether each call succeeded, and what it said. */
function readMany(ledger: EvmLedger, data: string): string {
  // Drops `0x` and the 8 digits of the selector, then cuts the rest into words of 32 bytes, which
  // are 64 hex digits.
  const words = data.slice(10).match(/.{64}/g) ?? []
  // Word 1 is the number of calls, and their offsets follow from word 2, counted in bytes from
  // there. An offset of 0x40 thus means word 2 + 64 / 32 = 4.
  const places = words.slice(2, 2 + Number(`0x${words[1]}`)).map((place) => 2 + Number(`0x${place}`) / 32)
  // At `place` stands the call's target, and its data begins four words later. A balance question
  // has 36 bytes, so two words are joined and cut to 72 digits.
  const said = places.map((place) => {
    const question = words
      .slice(place + 4, place + 6)
      .join('')
      .slice(0, 72)
    const answer = read(ledger, { to: `0x${words[place]?.slice(24)}`, data: `0x${question}` }).slice(2)
    // Success, the offset of the bytes, their length, then the bytes themselves. An answer is
    // either empty or 32 bytes long, so it needs no padding.
    return [1, 0x40, answer.length / 2].map(word).join('') + answer
  })
  // Offsets count from the end of the length word, so the first answer starts after the table of
  // offsets. Two balances of 128 bytes each start at 64 and 192.
  let end = said.length * 32
  const starts = said.map((answer) => {
    const start = end
    end += answer.length / 2
    return word(start)
  })
  return `0x${[word(0x20), word(said.length), ...starts, ...said].join('')}`
}

const methods = (ledger: EvmLedger): Methods => ({
  eth_getBalance: ([address]) => hex(ledger.coin.balance(String(address))),
  eth_getTransactionCount: ([address]) => hex(ledger.nonce(String(address))),
  eth_getBlockByNumber: () => ({ number: '0x1', baseFeePerGas: hex(BASE_FEE) }),
  eth_gasPrice: () => hex(BASE_FEE + TIP),
  eth_maxPriorityFeePerGas: () => hex(TIP),
  eth_estimateGas: ([call]) =>
    hex(ledger.gas(String(pick(call, 'from')), String(pick(call, 'to')), String(pick(call, 'data')))),
  eth_call: ([call]) => read(ledger, call),
  // Any code other than `0x` marks the address as a contract.
  eth_getCode: ([address]) => (ledger.isToken(String(address)) ? '0x60' : '0x'),
  eth_sendRawTransaction: ([raw]) => ledger.accept(String(raw)),
  // A known transaction is reported as being in block 1 at once; there is no waiting state.
  eth_getTransactionByHash: ([hash]) => (ledger.knows(String(hash)) ? { hash, blockNumber: '0x1' } : null),
  eth_getTransactionReceipt: ([hash]) => (ledger.knows(String(hash)) ? { transactionHash: hash, status: '0x1' } : null),
})

export const hyperEvm: Service = {
  names: ['hyperevm', 'hyperevm-2'],
  hosts: (at) => ({ hyperEvm: [at('hyperevm'), at('hyperevm-2')] }),
  routes: ({ chains }) => rpcRoutes(methods(chains.hyperEvm)),
}

export const ethereum: Service = {
  names: ['ethereum', 'ethereum-2'],
  hosts: (at) => ({ ethereum: [at('ethereum'), at('ethereum-2')] }),
  routes: ({ chains }) => rpcRoutes(methods(chains.ethereum)),
}
