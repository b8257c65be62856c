// The code that opens a wallet, follows it while it is open, and locks it. It loads as one file while the password is
// typed, so that the wallet can be locked even if the connection is gone by then.
export { openWallet } from '#engine/open-wallet.ts'
export { syncDevices } from '../other-devices.ts'
export { startWork } from '../while-open.ts'
export { checkBrought, makeFirstWallet, readFirstWallet } from './first-wallet.ts'
