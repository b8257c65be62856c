import { useState } from 'react'
import { openApp } from '#common/open-app.ts'
import { listOf, record, text } from '#common/shape.ts'
import { claimFlag, matchSecretFlag } from '#people/reader/flags.ts'
import { readBoard, writeOnBoard } from '#people/sites/void/void-board.ts'
import { askReader } from '#reader/answer.ts'
import { Button } from '#ui/controls/button.tsx'
import { Composer } from '#ui/controls/composer.tsx'
import { draftFor, sendDraft, useDraft } from '#ui/controls/draft.ts'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'
import styles from './chain-site.module.css'

const Earned = record({ earned: listOf(record({ code: text })) })

/**
 * Returns the secret flag that the user can claim with the site's key; null if there is none, or if they already have
 * it.
 */
async function flagToWin(siteKey: string) {
  const flag = await matchSecretFlag(siteKey)
  if (!flag) return null
  const { address } = await window.quenrix.wallet.identityAddress()
  const { earned } = await askReader(`/api/flags/${address}`, Earned)
  return earned.some(({ code }) => code === flag.code) ? null : flag
}

/**
 * The bar below a .void site. It opens the site's board. If the site's key wins a flag, the user can claim that flag
 * here.
 */
export function VoidBar({ siteKey }: { siteKey: string }) {
  const [isOpen, setOpen] = useState(false)
  const flag = useRead(siteKey, flagToWin)
  const [won, setWon] = useState<string | null>(null)
  const claim = useAction(async () => {
    if (!flag.data) return
    await claimFlag({ flag: flag.data.code, secret: flag.data.secret })
    setWon(flag.data.name)
    flag.again()
  })
  return (
    <footer className={styles.void}>
      <small role="status">
        {won
          ? `The flag ${won} is yours.`
          : flag.data
            ? `You found the flag ${flag.data.name}.`
            : 'Only people who have its address can see this site.'}
      </small>
      {flag.data && !won && (
        <Button kind="main" busy={claim.busy} onClick={claim.run}>
          Claim it
        </Button>
      )}
      <Button onClick={() => setOpen(true)}>Board</Button>
      <ErrorLine text={claim.error} />
      {isOpen && <Board siteKey={siteKey} onClose={() => setOpen(false)} />}
    </footer>
  )
}

interface BoardProps {
  siteKey: string
  onClose: () => void
}

/**
 * The board of a .void site. What the user was writing is kept when they leave, for instance to fill the pocket that
 * pays for the post.
 */
function Board({ siteKey, onClose }: BoardProps) {
  const draft = draftFor('board', siteKey)
  const { text, sending, error } = useDraft(draft)
  // Read the board again when sending begins and when it ends, so that the new post shows.
  const posts = useRead(siteKey, readBoard, { version: sending ? 1 : 0 })
  const send = () => sendDraft(draft, async (words) => void (await writeOnBoard(siteKey, words)))
  return (
    <Sheet title="Board" onClose={onClose}>
      <ReadView read={posts} loading="Reading the board…" empty="Nobody has written here yet.">
        {(all) => (
          <ul className={styles.posts}>
            {all.map(({ txid, text }) => (
              <li key={txid}>{text}</li>
            ))}
          </ul>
        )}
      </ReadView>
      <ErrorLine text={error} onClear={() => draft.change({ error: null })} />
      <Composer
        label="Write without a name"
        value={text}
        maxLength={1000}
        busy={sending !== null}
        onChange={(next) => draft.change({ text: next })}
        onSend={send}
        help="Your posting pocket pays for it."
        tools={
          <Button
            kind="quiet"
            onClick={() => {
              onClose()
              openApp('pocket')
            }}
          >
            Posting pocket
          </Button>
        }
      />
    </Sheet>
  )
}
