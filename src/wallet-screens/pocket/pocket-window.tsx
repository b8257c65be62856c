import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { PocketCard } from './pocket-dialog.tsx'

const nothing = () => {}

/** Shows the posting pocket in a window. Creates the pocket if there is none yet. */
export default function PocketWindow() {
  const wallets = useRead('wallets', async () => {
    const { pocketPeek, voidPocket, state } = window.quenrix.wallet
    // Only call `voidPocket` if there is no pocket yet. It saves the whole wallet, which takes about a second.
    if (!(await pocketPeek())) await voidPocket()
    return (await state()).sources
  })
  return (
    <ReadView read={wallets} loading="Looking into the pocket…" empty="There is no wallet yet.">
      {(all) => <PocketCard wallets={all} onMoving={nothing} />}
    </ReadView>
  )
}
