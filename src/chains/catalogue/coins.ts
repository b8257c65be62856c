// The coins of other chains as screens show them: names, pictures, notes and explorer pages.
import { hosts } from '#common/hosts.ts'
import type { ChainAddresses, ChainId } from '#common/types/facade-services.ts'
import { DECIMALS } from '../chain-ids.ts'
import { USDC_ETH } from '../usdc-addresses.ts'

export interface ChainCoin {
  id: ChainId
  sym: string
  name: string
  /** The network's name. */
  on: string
  /** One of the app's own files. If it can't be shown, `letter` stands in. */
  logo: string
  letter: string
  /** The coin's id at the price service. */
  gecko: string
  /** Decimal places of amounts that are sent or shown. */
  decimals: number
  /** Whether the swap partner takes this coin. */
  zorta: boolean
  /** For a token: its network's own coin. On Solana and Ethereum, that coin also pays the token's fee. */
  inside?: ChainId
  /** The explorer's page for a payment, by the id that sending it returned. */
  tx(id: string): string
  address(address: string): string
  feeNote?: string
  receiveNote: string
  /** What else can be sent to the same address, if `receiveNote` names only this coin. */
  alsoReceives?: string
  /**
   * Set if few exchanges support this network. An exchange's Ethereum address is valid on it, too, but the exchange may
   * not credit what arrives there.
   */
  isRareAtExchanges?: true
  /** Matches payment codes that ask for this coin's network. Its group is the address. */
  code?: RegExp
  /** Why an address that this chain accepts may belong to another coin; null if nothing suggests that. */
  doubt?(address: string): string | null
}

const usdc = {
  sym: 'USDC',
  name: 'USDC',
  logo: './brand/usdc-icon.svg',
  letter: 'U',
  gecko: 'usd-coin',
  zorta: false,
}

const onSolana = {
  on: 'Solana',
  code: /^solana:(\w+)$/i,
  tx: (id: string) => `${hosts.solanaPages}/tx/${id}`,
  address: (address: string) => `${hosts.solanaPages}/account/${address}`,
}
const onEthereum = {
  on: 'Ethereum',
  // Codes for other chains have "@" and the chain's number behind the address. Some wallets write "eth:".
  code: /^(?:ethereum:(?:pay-)?|eth:)(0x\w+)(?:@1)?$/i,
  tx: (id: string) => `${hosts.ethereumPages}/tx/${id}`,
}
const isEvmAddress = (id: string): boolean => /^0x[0-9a-f]{40}$/i.test(id)

export const CHAIN_COINS: readonly ChainCoin[] = [
  {
    id: 'sol',
    sym: 'SOL',
    name: 'Solana',
    ...onSolana,
    logo: './brand/sol-icon.svg',
    letter: 'S',
    gecko: 'solana',
    decimals: DECIMALS.sol,
    zorta: true,
    receiveNote: 'SOL on Solana only. Phantom opens the same address from the same recovery phrase.',
    alsoReceives: 'USDC on Solana comes to this address, too.',
  },
  {
    id: 'hype',
    sym: 'HYPE',
    name: 'Hyperliquid',
    on: 'HyperEVM',
    code: /^ethereum:(?:pay-)?(0x\w+)@999$/i,
    logo: './brand/hype-icon.svg',
    letter: 'H',
    gecko: 'hyperliquid',
    decimals: DECIMALS.hype,
    zorta: true,
    isRareAtExchanges: true,
    tx: (id) => `${hosts.hyperEvmPages}/tx/${id}`,
    address: (address) => `${hosts.hyperEvmPages}/address/${address}`,
    receiveNote:
      "HYPE on HyperEVM (chain 999) only. HYPE on Hyperliquid's exchange comes here once it is moved to HyperEVM in Hyperliquid's own app. The same address takes USDC on Hyperliquid's exchange, which shows among Hyperliquid's tokens here. MetaMask opens the same address from the same phrase.",
  },
  {
    id: 'bells',
    sym: 'BELLS',
    name: 'Bells',
    on: 'Bells',
    code: /^bells:(\w+)$/i,
    logo: './brand/bells-icon.png',
    letter: 'B',
    gecko: 'bellscoin',
    decimals: DECIMALS.bells,
    zorta: true,
    tx: (id) => `${hosts.bellsPages}/bells/explorer/tx/${id}`,
    address: (address) => `${hosts.bellsPages}/bells/explorer/address/${address}`,
    receiveNote: "BELLS on Bells only. Nintondo's wallet opens the same address from the same phrase.",
    doubt: (address) =>
      address.startsWith('D')
        ? 'Dogecoin addresses look just like this one, and BELLS sent to one are lost. Ask for an address that begins with bel1.'
        : null,
  },
  {
    id: 'eth',
    sym: 'ETH',
    name: 'Ethereum',
    ...onEthereum,
    logo: './brand/eth-icon.svg',
    letter: 'E',
    gecko: 'ethereum',
    decimals: DECIMALS.eth,
    zorta: false,
    address: (address) => `${hosts.ethereumPages}/address/${address}`,
    receiveNote:
      "ETH on Ethereum only. It is the same 0x address as this wallet's HyperEVM one, and MetaMask opens it from the same recovery phrase.",
    alsoReceives: 'USDC on Ethereum comes to this address, too.',
  },
  {
    id: 'usdcSol',
    ...usdc,
    ...onSolana,
    decimals: DECIMALS.usdcSol,
    inside: 'sol',
    feeNote:
      "Solana's fee comes in SOL, from this wallet; if they have no USDC account yet, this send opens one for about 0.002 SOL.",
    receiveNote:
      "USDC on Solana only (Circle's). Sending it on costs a fraction of a cent in SOL. Phantom shows it from the same recovery phrase.",
  },
  {
    id: 'usdcEth',
    ...usdc,
    ...onEthereum,
    decimals: DECIMALS.usdcEth,
    inside: 'eth',
    address: (address) => `${hosts.ethereumPages}/token/${USDC_ETH}?a=${address}`,
    feeNote: "Ethereum's fee comes in ETH, from this wallet, so it needs a little ETH too.",
    receiveNote:
      "USDC on Ethereum only (Circle's). Sending it on costs ETH for Ethereum's fee. It is this wallet's Ethereum address, the same as ETH's.",
  },
  {
    id: 'usdcHl',
    ...usdc,
    on: 'Hyperliquid',
    decimals: DECIMALS.usdcHl,
    inside: 'hype',
    isRareAtExchanges: true,
    // `id` is the sender's address if the exchange did not name the payment's hash.
    tx: (id) => `${hosts.hyperliquidPages}/${isEvmAddress(id) ? 'address' : 'tx'}/${id}`,
    address: (address) => `${hosts.hyperliquidPages}/address/${address}`,
    feeNote:
      'Hyperliquid takes no fee to send it, except 1 USDC from this wallet the first time anything goes to an address it has never seen.',
    receiveNote:
      "USDC on Hyperliquid's exchange (HyperCore) only, as Hyperliquid or an app that pays out there sends it. USDC sent to this 0x address on Arbitrum or HyperEVM stays on that chain, where this wallet does not show it; MetaMask opens it there from the same recovery phrase.",
  },
  {
    id: 'saito',
    sym: 'SAITO',
    name: 'Saito',
    on: 'Saito',
    code: /^saito:(\w+)$/i,
    logo: './brand/saito-icon.svg',
    letter: 'S',
    gecko: 'saito',
    decimals: DECIMALS.saito,
    zorta: false,
    tx: (id) => `${hosts.saito}/explorer/tx/${id}`,
    address: (address) => `${hosts.saito}/explorer/address/${address}`,
    feeNote:
      "Saito's fee is nothing. A Saito address has no check letters, so look over every letter of it before you send.",
    receiveNote:
      "SAITO on Saito's own chain only, not the SAITO token on Ethereum. This is this wallet's own Saito address, made from its recovery phrase.",
  },
]

export const chainById = (id: string): ChainCoin | undefined => CHAIN_COINS.find((coin) => coin.id === id)

const ACCOUNT_OF: Readonly<Record<ChainId, 'sol' | 'evm' | 'bells' | 'saito'>> = {
  sol: 'sol',
  usdcSol: 'sol',
  hype: 'evm',
  eth: 'evm',
  usdcEth: 'evm',
  usdcHl: 'evm',
  bells: 'bells',
  saito: 'saito',
}

/** The address that receives a coin; null if the accounts have none for it. */
export const chainAccountAddress = (accounts: ChainAddresses | null, id: ChainId): string | null =>
  accounts?.[ACCOUNT_OF[id]] ?? null
