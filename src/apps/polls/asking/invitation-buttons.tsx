/*
 * Saves the codes either as one CSV with all of them or as printable sheets, one file for each
 * press. The sheet button steps through the files and starts over after the last.
 */
import { useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import type { Invitations } from '../data/unfinished.ts'
import styles from '../polls.module.css'
import { invitationSheet, invitationsCsv, SHEET_MAX, saveText } from './invitation-files.ts'

/** Two ways to save the invitations outside the app. */
export function InvitationButtons({ txid, codes, question, org }: Omit<Invitations, 'at'> & { txid: string }) {
  const name = `invitations-${txid.slice(0, 8)}`
  // Rounded up, so 2,500 codes at 1,000 a sheet make three files, the last with 500.
  const sheets = Math.ceil(codes.length / SHEET_MAX)
  const [next, setNext] = useState(0)
  const list = useAction(() => saveText(`${name}.csv`, invitationsCsv(txid, codes)))
  const print = useAction(async () => {
    const part = codes.slice(next * SHEET_MAX, (next + 1) * SHEET_MAX)
    // Files are numbered from 1, and only if there are several.
    const number = sheets > 1 ? `-${next + 1}` : ''
    await saveText(`${name}${number}.html`, invitationSheet(txid, { codes: part, question, org }))
    // Comes after the save, so a failed file is offered again. With three files, `next` runs 0, 1,
    // 2, 0.
    setNext((next + 1) % sheets)
  })
  return (
    <div className={styles.files}>
      <Button wide kind="main" icon={<Icon name="receive" size={18} />} busy={list.busy} onClick={list.run}>
        Download invitations (CSV)
      </Button>
      <Button wide busy={print.busy} onClick={print.run}>
        QR codes to print{sheets > 1 && ` (file ${next + 1} of ${sheets})`}
      </Button>
      <ErrorLine text={list.error ?? print.error} />
    </div>
  )
}
