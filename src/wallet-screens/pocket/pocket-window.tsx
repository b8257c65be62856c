import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { PocketCard } from './pocket-dialog.tsx'

const nothing = () => {}

/** The posting pocket in a window; whoever opens it first gets one. */
export default function PocketWindow() {
  const wallets = useRead('wallets', async () => {
    await window.quenrix.wallet.voidPocket()
    return (await window.quenrix.wallet.state()).sources
  })
  return (
    <ReadView read={wallets} loading="Looking into the pocket…" empty="There is no wallet yet.">
      {(all) => <PocketCard wallets={all} onMoving={nothing} />}
    </ReadView>
  )
}
