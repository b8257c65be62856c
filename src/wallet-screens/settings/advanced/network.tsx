import { SATS } from '#common/texts/typed-amount.ts'
import { Block } from '../block.tsx'
import type { Desk } from '../desk.ts'
import { LeaveField } from './leave-field.tsx'
import { feeOf } from './numbers.ts'

/** Settings for the miners' fee, and for the keys of two services that read the chain. */
export const Network = ({ desk: { settings, save } }: { desk: Desk }) => (
  <Block title="Network">
    <LeaveField
      label="Fee rate, satoshis per kilobyte"
      unit={SATS}
      hint="Miner policy is 100 satoshis per kilobyte. Anything lower is accepted and then never mined."
      start={String(settings.feePerKb)}
      onLeave={(text) => {
        const feePerKb = feeOf(text)
        void save({ feePerKb })
        return String(feePerKb)
      }}
    />
    <LeaveField
      label="1Sat / GorillaPool API key"
      mono
      placeholder="Optional"
      hint="Raises the inscription indexer from roughly 100 requests a minute to 1000. Free to register, and it is the single biggest thing you can do for scan speed on a large wallet."
      start={settings.indexerApiKey ?? ''}
      onLeave={(indexerApiKey) => {
        void save({ indexerApiKey })
        return indexerApiKey
      }}
    />
    <LeaveField
      label="WhatsOnChain API key"
      mono
      placeholder="Optional"
      hint="Without a key you get about 3 requests a second, which makes a big first scan slow. A key raises it to 10 or more."
      start={settings.wocApiKey ?? ''}
      onLeave={(wocApiKey) => {
        void save({ wocApiKey })
        return wocApiKey
      }}
    />
  </Block>
)
