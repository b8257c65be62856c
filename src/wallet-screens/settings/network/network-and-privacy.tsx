/*
 * Folds the privacy choices into one row whose summary shows the Tor state. That state lives here,
 * from useTor, because both the summary and the switch inside need it. The address book choice is
 * saved through the desk.
 */
import { Details } from '#ui/lists/details.tsx'
import type { Desk } from '../desk.ts'
import { PaymentNotes } from '../payments.tsx'
import { AddressSyncBlock } from './address-sync-block.tsx'
import { MapPinBlock } from './map-pin-block.tsx'
import { TorModeBlock } from './tor-mode-block.tsx'
import { hasTor, useTor } from './use-tor.ts'

/** Settings for what others can learn about the user. */
export function NetworkAndPrivacy({ desk }: { desk: Desk }) {
  const [tor, setTor] = useTor()
  return (
    <Details row name="Network and privacy" value={hasTor() && (tor?.on ? 'Tor on' : 'Tor off')}>
      <PaymentNotes desk={desk} />
      {hasTor() && <TorModeBlock tor={tor} onTor={setTor} />}
      <MapPinBlock />
      <AddressSyncBlock
        on={desk.settings.addressBook !== false}
        onChange={(addressBook) => desk.save({ addressBook })}
      />
    </Details>
  )
}
