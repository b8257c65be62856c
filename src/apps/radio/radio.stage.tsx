// The radio with a payment that was made earlier.
import { AppStage } from '../../../test/app-stage.tsx'
import Radio from './radio.tsx'

/**
 * 5,000,000 satoshis are 0.05 BSV, and 226 bytes take 452 hex digits.
 */
const PAYMENT = {
  reference: 'a',
  txid: '35f4'.repeat(16),
  rawTx: '00'.repeat(226),
  fee: 23,
  at: 0,
  to: '14uPUKFxWSPjPXcPcWzyr4kgLNJhu5kSw7',
  satoshis: 5_000_000,
}

/**
 * Reading the kept payments gives this one each time, so it stays listed.
 */
export const RadioApp = () => (
  <AppStage
    answers={{}}
    ways={{ listen: ['Listen'] }}
    facade={{ wallet: { radioKept: async () => [PAYMENT] } }}
    app={() => <Radio />}
  />
)
