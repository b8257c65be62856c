/*
 * Runs the diagnostics when the user presses the button, then shows the resulting text with a
 * button to copy it.
 */
import { useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { useAction } from '#ui/use-action.ts'
import styles from './diagnostics-panel.module.css'

/** Checks the device, the services and the wallet, and shows a report that the user can copy. */
export function DiagnosticsPanel() {
  const [report, setReport] = useState('')
  const check = useAction(async () => setReport(await window.quenrix.diagnostics()))
  // A failed run leaves the earlier report in state, so the error has to win here; otherwise the
  // old report would pass for the new result. Before the first run the text is empty, which hides
  // the report box.
  const text = check.error === null ? report : `Diagnostics failed: ${check.error}`
  return (
    <div className={styles.panel}>
      <Button busy={check.busy} onClick={check.run}>
        {check.busy ? 'Checking…' : 'Run diagnostics'}
      </Button>
      {text && (
        <div className={styles.report}>
          <pre>{text}</pre>
          <CopyButton text={text}>Copy the report</CopyButton>
          <small>It contains some of your addresses: anyone who gets it can look up what they hold.</small>
        </div>
      )}
    </div>
  )
}
