import { DEFAULT_SETTINGS } from '#common/settings.ts'
import { bsvDecimalText } from '#common/texts/money.ts'
import { BSV } from '#common/texts/typed-amount.ts'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { Block } from '../block.tsx'
import type { Desk } from '../desk.ts'
import styles from '../settings.module.css'
import { LeaveField } from './leave-field.tsx'
import { pieceSizeOf, piecesOf } from './numbers.ts'

/** Settings for the address that receives money, and for the change of payments. Also creates new identities. */
export function Applications({ desk }: { desk: Desk }) {
  const { state, settings, busy, running, save, perform, onState, onPhrase } = desk
  const split = settings.changeSplit ?? DEFAULT_SETTINGS.changeSplit
  const saveSplit = (part: Partial<typeof split>) => {
    const changed = { ...split, ...part }
    if (changed.maxPieces !== split.maxPieces || changed.pieceSatoshis !== split.pieceSatoshis)
      void save({ changeSplit: changed })
  }
  // Two wallets of one name could be mistaken for each other, and so could the papers with their words.
  const freeName = (n: number): string =>
    state.sources.some(({ label }) => label === `Quenrix ${n}`) ? freeName(n + 1) : `Quenrix ${n}`
  const createIdentity = () =>
    perform('identity', async () => {
      const made = await window.quenrix.wallet.createNative(freeName(2))
      onState(made.state)
      onPhrase(made.recoveryPhrase)
      return undefined
    })
  return (
    <Block
      title="Applications"
      hint={
        <>
          Quenrix answers BRC-100 applications on this device. Two separate choices, deliberately: which wallet you{' '}
          <em>are</em>, and which wallet applications may <em>spend from</em>.
        </>
      }
    >
      <Check
        switch
        label={<b>Funnel everything into the Quenrix wallet.</b>}
        hint="Receive gives out the Quenrix address, and change from every send, burn and asset transfer comes back to it. Imported wallets drain into it as you use them. Turn off to keep change in whichever wallet it came from."
        checked={settings.funnelToNative !== false}
        onChange={(funnelToNative) => save({ funnelToNative })}
      />
      <Check
        switch
        label={<b>One Quenrix address.</b>}
        hint="Receive always shows the same address, so you can share it once like a username. Turn off to get a fresh address every time for privacy. Everything sent to any address of this wallet is found either way."
        checked={settings.fixedReceiveAddress !== false}
        onChange={(fixedReceiveAddress) => save({ fixedReceiveAddress })}
      />
      <fieldset className={styles.split}>
        <legend>Split large change</legend>
        <LeaveField
          label="Peel off up to"
          inputMode="numeric"
          after="coins"
          start={String(split.maxPieces)}
          onLeave={(text) => {
            const maxPieces = piecesOf(text)
            saveSplit({ maxPieces })
            return String(maxPieces)
          }}
        />
        <LeaveField
          label="of this size, from change"
          unit={BSV}
          start={bsvDecimalText(split.pieceSatoshis)}
          onLeave={(text) => {
            const pieceSatoshis = pieceSizeOf(text)
            saveSplit({ pieceSatoshis })
            return bsvDecimalText(pieceSatoshis)
          }}
        />
      </fieldset>
      <p className={styles.hint}>
        When a payment leaves large change, a few small coins are peeled off so later small payments spend a small coin
        instead of tying up a big one. Set either to 0 to turn it off.
      </p>
      <p className={styles.hint}>Apps see you as the wallet you switch to at the top of the wallet.</p>
      <Button busy={running === 'identity'} disabled={busy && running !== 'identity'} onClick={createIdentity}>
        Create another identity
      </Button>
    </Block>
  )
}
