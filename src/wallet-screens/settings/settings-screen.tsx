import { useState } from 'react'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { AdvancedSettings } from './advanced/advanced-settings.tsx'
import { ConnectedApps } from './apps/connected-apps.tsx'
import { type Desk, type SettingsProps, useDesk } from './desk.ts'
import { ExportFile } from './export-file.tsx'
import { MoveWallets } from './move-wallets.tsx'
import { AddressSyncBlock } from './network/address-sync-block.tsx'
import { HouseGiftBlock } from './network/house-gift-block.tsx'
import { MapPinBlock } from './network/map-pin-block.tsx'
import { TorModeBlock } from './network/tor-mode-block.tsx'
import { Payments } from './payments.tsx'
import { Rescans } from './rescans.tsx'
import styles from './settings.module.css'
import { StartingUp } from './starting-up.tsx'

/** Every choice about the wallet and this device. */
export default function SettingsScreen(props: SettingsProps) {
  const desk = useDesk(props)
  const [isAdvanced, setIsAdvanced] = useState(false)
  return (
    <div className={styles.screen}>
      <Payments desk={desk} />
      <HouseGiftBlock desk={desk} />
      <TorModeBlock />
      <MapPinBlock />
      <AddressSyncBlock
        on={desk.settings.addressBook !== false}
        onChange={(addressBook) => desk.save({ addressBook })}
      />
      <StartingUp desk={desk} />
      <ConnectedApps desk={desk} />
      <MoveWallets desk={desk} />
      <ExportFile desk={desk} />
      <Rescans desk={desk} />
      <Button wide aria-expanded={isAdvanced} onClick={() => setIsAdvanced(!isAdvanced)}>
        {isAdvanced ? 'Hide advanced settings ▴' : 'Advanced settings ▾'}
      </Button>
      {isAdvanced && <AdvancedSettings desk={desk} />}
      <Foot desk={desk} />
    </div>
  )
}

/** How the last press went, in sight wherever the page stands. */
function Foot({ desk: { note, clearNote } }: { desk: Desk }) {
  if (!note) return null
  return (
    <div role={note.isError ? 'alert' : 'status'} className={note.isError ? styles.footBad : styles.foot}>
      <p>{note.text}</p>
      <IconButton label="Close" onClick={clearNote}>
        <Icon name="close" size={18} />
      </IconButton>
    </div>
  )
}
