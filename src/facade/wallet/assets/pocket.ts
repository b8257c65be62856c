// The .void boards, and the pocket that pays for posts there. Each export is a member of the wallet group.
import { voidBoardAddress } from '#chain/meeting-points/void-board.ts'
import type { PocketLook, PocketMoved } from '#common/types/facade-assets.ts'
import { requireWallet } from '../../session.ts'
import { saveOrUndo } from '../save-or-undo.ts'
import { runAndSave } from '../with-state.ts'

const POCKET = 'posting pocket'

export const voidBoard = async (name: string): Promise<{ address: string }> => ({ address: voidBoardAddress(name) })

/** Returns the posting pocket. If there is none, makes one, and saves it before anybody can send money to it. */
export async function voidPocket(): Promise<{ sourceId: string; address: string; sats: number }> {
  const engine = requireWallet()
  const before = engine.sources
  const pocket = await engine.voidPocket()
  await saveOrUndo(engine, () => {
    if (!before.some(({ id }) => id === pocket.sourceId)) engine.takeOut(pocket.sourceId)
  })
  return pocket
}

export const pocketPeek = async () => requireWallet().pocketPeek()

export const pocketLook = (): Promise<PocketLook | null> => runAndSave(POCKET, (engine) => engine.pocketLook())

export const pocketMove = (request: {
  to: string
  coins?: boolean
  pieces?: boolean
  bsv?: boolean
}): Promise<PocketMoved> => runAndSave(POCKET, (engine) => engine.pocketMove(request))

export async function voidPost({ siteKey, box }: { siteKey: string; box: string }) {
  // If there is no pocket yet, make it here: `postVoid` would make one without saving it first.
  if (!requireWallet().pocketPeek()) await voidPocket()
  return runAndSave('void post', (engine) => engine.postVoid(siteKey, box))
}
