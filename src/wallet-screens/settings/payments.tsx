import { Check } from '#ui/controls/check.tsx'
import { Details } from '#ui/lists/details.tsx'
import { Block } from './block.tsx'
import type { Desk } from './desk.ts'

const WHO = 'Which wallet pays'

/** Lets the user choose whether payments may use the money of all wallets. */
export function WhoPays({ desk: { settings, state, save } }: { desk: Desk }) {
  const all = settings.spendFromAllWallets === true
  const own = state.sources.find(({ id }) => id === settings.identitySourceId)?.label
  return (
    // With a single wallet there is nothing to choose, so the row stays folded.
    <Details row open={state.sources.length > 1} name={WHO} value={all ? 'every wallet' : own && `${own} only`}>
      <Block
        alone
        title={WHO}
        hint="Payments come from the wallet you're on, and only that one: sends, buys in Quenrix's apps, and what apps ask for. Your other wallets are never drawn on unless you turn this on."
      >
        <Check
          switch
          label={<b>Let payments draw on every wallet.</b>}
          hint="A payment may then take coins from all your wallets together, which ties them to each other on the chain for good. The posting pocket is never mixed in."
          checked={all}
          onChange={(spendFromAllWallets) => save({ spendFromAllWallets })}
        />
      </Block>
    </Details>
  )
}

/** Lets the user choose whether payments that an app makes carry a public note with the app's site. */
export const PaymentNotes = ({ desk: { settings, save } }: { desk: Desk }) => (
  <Block
    title="Notes on app payments"
    hint={
      <>
        <p>
          When an app pays through Quenrix, a short public note can go with the payment, so that block explorers show it
          was made via Quenrix at the app's site, and what the app said it was for.
        </p>
        <p>
          It is public and on the chain for good, beside the payment: anyone can see which app it was made at. It never
          carries your name or an address. The app's question says so each time. Pool trades and escrow buys, which
          another side checks, go without one.
        </p>
      </>
    }
  >
    <Check
      switch
      label="Put a note on payments apps make."
      checked={settings.noteAppPayments === true}
      onChange={(noteAppPayments) => save({ noteAppPayments })}
    />
  </Block>
)
