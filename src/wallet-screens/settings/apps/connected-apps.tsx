/*
 * Reads the grants of the wallet's BRC-100 interface, turns them into rows, and gives each row a
 * button that ends the access. The list is read again after a revoke and whenever onCall fires,
 * and its read is tied to the number of wallet sources. Revoking goes through the desk's perform,
 * so the app counts as busy meanwhile and a failure ends up as a note to the user.
 */
import { useEffect, useEffectEvent } from 'react'
import { appRows } from '#ui/browser/app-rows.ts'
import { Button } from '#ui/controls/button.tsx'
import { Details } from '#ui/lists/details.tsx'
import { useRowsMoved } from '#ui/lists/use-rows-moved.ts'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { Block } from '../block.tsx'
import type { Desk } from '../desk.ts'
import styles from '../settings.module.css'

/** Lists the apps and sites that may use the wallet. The user can end their access. */
export function ConnectedApps({ desk: { state, busy, perform } }: { desk: Desk }) {
  // Some sites may lose their access when a wallet is added.
  const read = useRead('apps', async () => appRows((await window.quenrix.brc100.status()).grants), {
    version: state.sources.length,
  })
  // Only the originators are compared, in their order, so new details in a row do not count. While
  // this is true, the Revoke buttons are disabled.
  const isMoved = useRowsMoved(read.data?.map(({ originator }) => originator) ?? [])
  // The effect below subscribes once, on mount. The effect event lets that one subscription call
  // the read.again of the latest render. What onCall returns serves as the cleanup.
  const again = useEffectEvent(read.again)
  useEffect(() => window.quenrix.brc100.onCall(() => again()), [])

  const revoke = (originator: string) =>
    perform('revoke', async () => {
      // If this throws, the list is not read again, and perform shows the error.
      await window.quenrix.brc100.revokeApp(originator)
      read.again()
      // Without a text, perform shows no note.
      return undefined
    })
  // Undefined while there is no data, and 0 for an empty list. Both show as 'none'.
  const count = read.data?.length
  return (
    <Details row name="Connected applications" value={count ? String(count) : 'none'}>
      <Block alone title="Connected applications" hint="The application interface is not running.">
        {read.state === 'loading' || read.state === 'empty' ? (
          <p className={styles.hint}>
            {read.state === 'empty' ? 'No application has been given access yet.' : 'Reading…'}
          </p>
        ) : (
          <ReadView read={read} empty={null}>
            {(rows) => (
              <ul className={styles.rows}>
                {rows.map(({ originator, details }) => (
                  <li key={originator}>
                    <span>
                      <code>{originator}</code>
                      <small>{details}</small>
                    </span>
                    <Button
                      disabled={busy || isMoved}
                      aria-label={`Revoke ${originator}`}
                      onClick={() => revoke(originator)}
                    >
                      Revoke
                    </Button>
                  </li>
                ))}
              </ul>
            )}
          </ReadView>
        )}
      </Block>
    </Details>
  )
}
