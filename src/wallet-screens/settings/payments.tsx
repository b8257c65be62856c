import { Check } from '#ui/controls/check.tsx'
import { Block } from './block.tsx'
import type { Desk } from './desk.ts'

/** Which wallets pay, and what a payment tells of the app it was made at. */
export const Payments = ({ desk: { settings, save } }: { desk: Desk }) => (
  <>
    <Block
      title="Which wallet pays"
      hint="Payments come from the wallet you're on, and only that one: sends, buys in Quenrix's apps, and what apps ask for. Your other wallets are never drawn on unless you turn this on."
    >
      <Check
        switch
        label={<b>Let payments draw on every wallet.</b>}
        hint="A payment may then take coins from all your wallets together, which ties them to each other on the chain for good. The posting pocket is never mixed in."
        checked={settings.spendFromAllWallets === true}
        onChange={(spendFromAllWallets) => save({ spendFromAllWallets })}
      />
    </Block>
    <Block
      title="Notes on app payments"
      hint="When an app pays through Quenrix, a short public note can go with the payment, so that block explorers show it was made via Quenrix at the app's site, and what the app said it was for."
    >
      <Check
        switch
        label={<b>Put a note on payments apps make.</b>}
        hint="It is public and on the chain for good, beside the payment: anyone can see which app it was made at. It never carries your name or an address. The app's question says so each time. Pool trades and escrow buys, which another side checks, go without one."
        checked={settings.noteAppPayments === true}
        onChange={(noteAppPayments) => save({ noteAppPayments })}
      />
    </Block>
  </>
)
