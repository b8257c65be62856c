import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { PocketCard } from './pocket-dialog.tsx'

const nothing = () => {}

/** The posting pocket in a window. If there is none yet, it is made. */
export default function PocketWindow() {
  const wallets = useRead('wallets', async () => {
    const { pocketPeek, voidPocket, state } = window.quenrix.wallet
    // `voidPocket` saves the whole wallet, which takes a second. If there is a pocket already, that is not needed.
    if (!(await pocketPeek())) await voidPocket()
    return (await state()).sources
  })
  return (
    <ReadView read={wallets} loading="Looking into the pocket…" empty="There is no wallet yet.">
      {(all) => <PocketCard wallets={all} onMoving={nothing} />}
    </ReadView>
  )
}
