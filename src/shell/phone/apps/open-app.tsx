import { useState } from 'react'
import type { App, Desk } from '#apps/app.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { AppErrorBoundary } from '#ui/frame/app-error-boundary.tsx'
import { AppFrame, TitleBar } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import styles from './apps.module.css'

/** An app over everything but the bar below; its own top row stands beside the window's key. */
export function OpenApp({ app, desk }: { app: App; desk: Desk }) {
  const [bar, setBar] = useState<HTMLElement | null>(null)
  return (
    <section aria-label={app.name} className={styles.window}>
      <AppFrame>
        <div className={styles.bar}>
          <div ref={setBar} />
          <IconButton label="Close" onClick={desk.close}>
            <Icon name="close" size={20} />
          </IconButton>
        </div>
        <TitleBar value={bar}>
          <AppErrorBoundary name={app.name}>{app.screen?.show(desk)}</AppErrorBoundary>
        </TitleBar>
      </AppFrame>
    </section>
  )
}
