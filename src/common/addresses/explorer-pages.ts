import { hosts } from '../hosts.ts'

/** The block explorer's page of a transaction. */
export const explorerTxUrl = (txid: string): string => `${hosts.explorerPages}/tx/${txid}`

/** The block explorer's page of an address. */
export const explorerAddressUrl = (address: string): string => `${hosts.explorerPages}/address/${address}`

/** The test network explorer's page of a transaction. */
export const testTxUrl = (txid: string): string => `${hosts.testExplorerPages}/tx/${txid}`
