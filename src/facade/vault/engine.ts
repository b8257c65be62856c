// All that opens a wallet, follows it while it is open, and locks it. It is one file that loads while the password is typed: what
// a lock needs is there by then, though the connection went.
export { openWallet } from '#engine/open-wallet.ts'
export { handOver, takeOver } from '../under-way.ts'
export { startWork } from '../while-open.ts'
export { checkBrought, makeFirstWallet, readFirstWallet } from './first-wallet.ts'
