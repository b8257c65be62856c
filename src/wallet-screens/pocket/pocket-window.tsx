import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { PocketCard } from './pocket-dialog.tsx'

const nothing = () => {}

/** The posting pocket in a window; whoever opens it first gets one. */
export default function PocketWindow() {
  const wallets = useRead('wallets', async () => {
    const { pocketPeek, voidPocket, state } = window.quenrix.wallet
    // Asking for a pocket saves the whole wallet, which takes a second: one that is there needs none of it.
    if (!(await pocketPeek())) await voidPocket()
    return (await state()).sources
  })
  return (
    <ReadView read={wallets} loading="Looking into the pocket…" empty="There is no wallet yet.">
      {(all) => <PocketCard wallets={all} onMoving={nothing} />}
    </ReadView>
  )
}
