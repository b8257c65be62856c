// Everything that opens a wallet, follows it while it is open, and locks it. It is one file, which loads while the
// password is typed. So whatever a lock needs is already there, even if the connection is gone by then.
export { openWallet } from '#engine/open-wallet.ts'
export { handOver, takeOver } from '../under-way.ts'
export { startWork } from '../while-open.ts'
export { checkBrought, makeFirstWallet, readFirstWallet } from './first-wallet.ts'
