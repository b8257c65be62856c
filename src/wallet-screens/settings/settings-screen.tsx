/*
 * Arranges the settings in rows and gives their blocks one shared desk, which useDesk builds from
 * the props. The blocks save choices and start tasks through that desk. How it went comes back as
 * the desk's note, which Foot shows below the rows, in the bad tone for an error and the good tone
 * otherwise. Parts that need a certain app are left out where hasApp does not know it.
 */
import { openApp } from '#common/open-app.ts'
import { Button } from '#ui/controls/button.tsx'
import { Told } from '#ui/frame/told.tsx'
import { Details } from '#ui/lists/details.tsx'
import { DiagnosticsPanel } from '../diagnostics/diagnostics-panel.tsx'
import { AdvancedSettings } from './advanced/advanced-settings.tsx'
import { ConnectedApps } from './apps/connected-apps.tsx'
import { Block } from './block.tsx'
import { type Desk, type SettingsProps, useDesk } from './desk.ts'
import { ExportFile } from './export-file.tsx'
import { MoveWallets } from './move-wallets.tsx'
import { HouseGiftBlock } from './network/house-gift-block.tsx'
import { NetworkAndPrivacy } from './network/network-and-privacy.tsx'
import { WhoPays } from './payments.tsx'
import { Rescans } from './rescans.tsx'
import { Screensaver } from './screensaver.tsx'
import styles from './settings.module.css'
import { StartingUp } from './starting-up.tsx'

/** The settings of the wallet and this device, in rows that unfold. */
export default function SettingsScreen(props: SettingsProps) {
  // Called once for the whole screen, so that busy, running and the note are common to the blocks.
  // A task in one block can then disable the buttons of another. If a block made its own desk,
  // Foot would not show that block's notes.
  const desk = useDesk(props)
  // Asked by app name before a part is shown that opens the app. The screensaver depends on the
  // maze app, since the maze is what it opens.
  const { hasApp } = props
  return (
    <div className={styles.screen}>
      <WhoPays desk={desk} />
      <ConnectedApps desk={desk} />
      <NetworkAndPrivacy desk={desk} />
      <Details row name="Display and starting up">
        {hasApp('personalize') && (
          <Block
            title="Display"
            hint="The wallpaper, the colors, the desktop's icons and clock, and the size of everything are in Personalize."
          >
            <Button onClick={() => openApp('personalize')}>Open Personalize</Button>
          </Block>
        )}
        <StartingUp desk={desk} />
        {hasApp('maze') && <Screensaver desk={desk} />}
      </Details>
      {hasApp('twetchlink') && (
        <Details row name="Twetch account">
          <Block
            alone
            title="Twetch account"
            hint="Linking your Twetch account to this wallet lets games and sites know that the Zevizo and other collectibles it holds are yours. A game which plays those collectibles needs the link."
          >
            <Button onClick={() => openApp('twetchlink')}>Link a Twetch account</Button>
          </Block>
        </Details>
      )}
      <MoveWallets desk={desk} />
      <ExportFile desk={desk} />
      <Details row name="Advanced settings">
        <Rescans desk={desk} />
        <AdvancedSettings desk={desk} />
        <Block title="Diagnostics" hint="Checks this device, the services and the wallet.">
          <DiagnosticsPanel />
        </Block>
      </Details>
      <Details row name="Support the house">
        <HouseGiftBlock desk={desk} />
      </Details>
      <Foot desk={desk} />
    </div>
  )
}

/** Shows how the last action went. Stays visible while the page scrolls. */
const Foot = ({ desk: { note, clearNote } }: { desk: Desk }) => (
  <div className={styles.foot}>
    <Told tone={note?.isError ? 'bad' : 'good'} text={note?.text} onClear={clearNote} />
  </div>
)
