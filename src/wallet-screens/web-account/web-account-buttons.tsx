import { useState } from 'react'
import { grantSiteLink } from '#people/web-account/links.ts'
import { walletWebAccountPorts } from '#people/web-account/ports.ts'
import { SIBLING_SITES } from '#people/web-account/sites.ts'
import { Button } from '#ui/controls/button.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { useAction } from '#ui/use-action.ts'
import styles from './web-account.module.css'

interface WebAccountButtonsProps {
  /** The address of the identity that the account is linked to. */
  address: string
  small?: boolean
}

/**
 * Buttons that open our other web sites. There, the user can create an account or log in, to link the account to their
 * identity.
 */
export function WebAccountButtons({ address, small = true }: WebAccountButtonsProps) {
  const [opening, setOpening] = useState<string | null>(null)
  const [opened, setOpened] = useState<string | null>(null)
  const open = useAction(async (key: string, name: string) => {
    setOpening(key)
    setOpened(null)
    openExternalUrl(await grantSiteLink(key, address, walletWebAccountPorts()))
    setOpened(name)
  })

  return (
    <div className={styles.panel}>
      <div className={styles.buttons}>
        {SIBLING_SITES.map(({ key, name }) => (
          <Button key={key} kind={small ? 'plain' : 'main'} disabled={open.busy} onClick={() => open.run(key, name)}>
            {open.busy && opening === key ? 'Opening…' : `Set up ${name}`}
          </Button>
        ))}
      </div>
      {opened && (
        <Notice tone="good">
          {`${opened} is open in your browser. Make your account there, or log in, and it is linked to this number.`}
        </Notice>
      )}
      <ErrorLine text={open.error} />
    </div>
  )
}
