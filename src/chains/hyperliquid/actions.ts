// What a user tells Hyperliquid's exchange to do with their USDC, signed with their Ethereum key.
import { fromUnits } from '../amounts.ts'
import type { EvmKey } from '../keys/chain-keys.ts'
import { signTyped, type TypedRecord, type TypedSignature, typedDigest, type Values } from './typed-data.ts'

const USDC_TOKEN = 'USDC:0x6d1e7cde53ba9467b783cb7c530ce054'
const SIGNATURE_CHAIN_ID = '0x66eee'

export type Account = 'perps' | 'spot'

/**
 * The nonce stands here and inside `action`. Only the one inside is covered by the signature, so
 * both have to be the same number.
 */
export interface SignedAction {
  action: Values
  nonce: number
  signature: TypedSignature
}

const text = (name: string) => ({ name, type: 'string' })
const nonceField = { name: 'nonce', type: 'uint64' }

/**
 * The order of the fields enters the hash of the type, so moving, renaming or leaving out one
 * changes every signature. `type` and `signatureChainId` are sent with the action but are not
 * listed here, and so are not part of this record's hash.
 */
export const SEND_ASSET: TypedRecord = {
  name: 'HyperliquidTransaction:SendAsset',
  fields: [
    ...['hyperliquidChain', 'destination', 'sourceDex', 'destinationDex', 'token', 'amount', 'fromSubAccount'].map(
      text,
    ),
    nonceField,
  ],
}

export const USD_CLASS_TRANSFER: TypedRecord = {
  name: 'HyperliquidTransaction:UsdClassTransfer',
  fields: [text('hyperliquidChain'), text('amount'), { name: 'toPerp', type: 'bool' }, nonceField],
}

/**
 * The chain id comes from the action itself, so the domain that is signed agrees with the one the
 * action names. As text, `0x66eee` is read as the number 421614.
 */
export const actionDigest = (record: TypedRecord, action: Values): Uint8Array =>
  typedDigest(
    {
      name: 'HyperliquidSignTransaction',
      version: '1',
      chainId: action.signatureChainId ?? SIGNATURE_CHAIN_ID,
      verifyingContract: `0x${'0'.repeat(40)}`,
    },
    record,
    action,
  )

/**
 * Hashes and returns the same `action` object. Anything that changes one of its signed fields
 * afterwards makes the signature invalid.
 */
function signed({ privateKey }: EvmKey, record: TypedRecord, action: Values, nonce: number): SignedAction {
  return { action, nonce, signature: signTyped(privateKey, actionDigest(record, action)) }
}

/** Signs an order that pays USDC from one of the key's accounts. */
export const sendAsset = (key: EvmKey, to: string, from: Account, units: bigint, nonce: number): SignedAction =>
  signed(
    key,
    SEND_ASSET,
    {
      type: 'sendAsset',
      signatureChainId: SIGNATURE_CHAIN_ID,
      hyperliquidChain: 'Mainnet',
      destination: to,
      sourceDex: from === 'spot' ? 'spot' : '',
      destinationDex: '',
      token: USDC_TOKEN,
      amount: fromUnits(units, 8),
      fromSubAccount: '',
      nonce,
    },
    nonce,
  )

/** Signs an order that moves USDC from the key's perps account to its spot account. */
export const moveToSpot = (key: EvmKey, units: bigint, nonce: number): SignedAction =>
  signed(
    key,
    USD_CLASS_TRANSFER,
    {
      type: 'usdClassTransfer',
      signatureChainId: SIGNATURE_CHAIN_ID,
      hyperliquidChain: 'Mainnet',
      amount: fromUnits(units, 8),
      toPerp: false,
      nonce,
    },
    nonce,
  )
