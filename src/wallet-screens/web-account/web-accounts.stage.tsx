/*
 * Two scenes for looking at the web account screens, both with Ann's fake wallet.
 */
import { fakeFacade } from '../../../test/fake-facade.ts'
import { person } from '../../../test/person.ts'
import { WebAccountButtons } from './web-account-buttons.tsx'
import { WebAccountsPanel } from './web-accounts-panel.tsx'

const ann = person('ann')

/**
 * Called while a scene renders, so the fake is in place before the component inside it renders.
 * `pub`, `address` and `send` are taken out, and the rest of the person answers for the wallet.
 */
function openWallet() {
  const { pub: _pub, address: _address, send: _send, ...wallet } = ann
  fakeFacade({ wallet, app: { openExternal: true } })
}

/** The panel for linked accounts. Without a reader, it lists none, and shows an error. */
export function WebAccounts() {
  openWallet()
  return (
    <main style={{ padding: 16 }}>
      <WebAccountsPanel address={ann.address} />
    </main>
  )
}

export function WebAccountSetUp() {
  openWallet()
  return (
    <main style={{ padding: 16 }}>
      <WebAccountButtons address={ann.address} small={false} />
    </main>
  )
}
