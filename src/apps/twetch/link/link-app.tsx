// The window for linking a Twetch account, on its own or before an app that uses what the account holds.
import { useState } from 'react'
import type { Desk } from '#apps/app.ts'
import { offerTwetchLinkLater } from '#people/twetch/offer.ts'
import { Button } from '#ui/controls/button.tsx'
import { AppTop, Foot, Page } from '#ui/frame/app-frame.tsx'
import { LinkBox } from './link-box.tsx'

/** If the window was opened for another app (`at.place`), a button leads on to that app. */
export default function LinkApp({ at, apps, close, openApp }: Pick<Desk, 'at' | 'apps' | 'close' | 'openApp'>) {
  const [linked, setLinked] = useState(false)
  const asking = apps().find(({ id }) => at?.place === id)

  const go = async (id: string) => {
    // Put off the offer to link an account. Otherwise, this window would open again in place of the app.
    if (!linked) await offerTwetchLinkLater().catch(() => {})
    close()
    openApp(id)
  }
  return (
    <>
      <AppTop title={asking?.name ?? 'Link Twetch'} />
      <Page column>
        {asking?.twetchFirst && <p>{asking.twetchFirst}</p>}
        <LinkBox onLinks={(count) => setLinked(count > 0)} />
      </Page>
      {asking && (
        <Foot>
          <Button wide kind={linked ? 'main' : 'quiet'} onClick={() => void go(asking.id)}>
            {linked ? `Play ${asking.name}` : `Play ${asking.name} without linking`}
          </Button>
        </Foot>
      )}
    </>
  )
}
