import { dataFiles } from '#phone/phone.ts'
import { onPhone } from '#phone/platform.ts'
import { makeVaultStore } from './store.ts'

/** The wallet file of this device. Use it inside the save queue. */
export const vaultStore = makeVaultStore(dataFiles, onPhone)
