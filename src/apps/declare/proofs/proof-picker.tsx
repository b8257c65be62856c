// Adds proofs to a form: files that go on chain, and fingerprints of files that stay with their owner.
import { useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import type { Proof } from '#people/zez.ts'
import { Button } from '#ui/controls/button.tsx'
import { FileButton } from '#ui/controls/file-button.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Icon } from '#ui/icon.tsx'
import { Spinner } from '#ui/spinner.tsx'
import type { Work } from '#ui/use-work.ts'
import { fileProof, fingerprint, PROOFS_MAX, quoteFile } from './proof-files.ts'
import styles from './proofs.module.css'

interface ProofPickerProps {
  proofs: readonly Proof[]
  /**
   * Takes a change and not a finished list, because an upload can take a while and must be applied
   * to the list as it is by then.
   */
  onProofs: (change: (proofs: readonly Proof[]) => readonly Proof[]) => void
  /**
   * Shared with the form around the picker, so nothing can be added or removed while another task
   * of that form runs.
   */
  work: Work
  /** Whether the text is posted without a name. A file can still be traced to the wallet that pays for it. */
  anonymous?: boolean
}

/**
 * A video or picture is first quoted, then confirmed in the dialog, and only then goes through
 * `putOnChain` to `add`. A fingerprint costs nothing and goes to `add` directly.
 */
export function ProofPicker({ proofs, onProofs, work, anonymous = false }: ProofPickerProps) {
  const [asking, setAsking] = useState<{ file: File; mb: string; fee: number } | null>(null)
  // The size of the file being put on chain, as text. A 10 KB file gives "0.0", which still counts
  // as true, so the spinner shows for tiny files, too.
  const [writing, setWriting] = useState<string | null>(null)
  const [error, setError] = useState<string | null>(null)

  /** Runs a task, and shows its error next to the picker. */
  const trying = async (task: () => Promise<void> | void) => {
    setError(null)
    try {
      // Awaiting inside the `try` catches a plain throw as well as a rejected promise. As the
      // error ends here, `useWork` never sees it and tells nothing at the window's foot.
      await task()
    } catch (caught) {
      setError(messageOf(caught))
    }
  }
  const add = (make: () => Promise<Proof>) =>
    work.run(() =>
      trying(async () => {
        // The list changes only after this succeeds, so a failed or refused upload leaves the
        // proofs as they were.
        const proof = await make()
        onProofs((before) => [...before, proof])
      }),
    )
  const putOnChain = ({ file, mb }: { file: File; mb: string }) => {
    setAsking(null)
    setWriting(mb)
    // `finally` takes the spinner away after a failure, too; on success it does so before the
    // proof is added to the list.
    add(() => fileProof(file).finally(() => setWriting(null)))
  }

  // The buttons for adding disappear at `PROOFS_MAX` proofs and return once one is removed.
  // Removing goes by position, so if the same file is listed twice, just the pressed entry goes.
  return (
    <div className={styles.picker}>
      {proofs.length > 0 && (
        <ul>
          {proofs.map((proof, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the same file may be named twice.
            <li key={at}>
              <Icon name="done" size={18} />
              <span>{nameOf(proof)}</span>
              <Button
                kind="quiet"
                className={styles.remove}
                disabled={work.busy}
                onClick={() => onProofs((before) => before.filter((_, other) => other !== at))}
              >
                remove
              </Button>
            </li>
          ))}
        </ul>
      )}
      {proofs.length < PROOFS_MAX && (
        <div className={styles.pills}>
          <FileButton
            small
            accept="video/*,image/*"
            disabled={work.busy}
            onFile={(file) => void trying(async () => setAsking({ file, ...(await quoteFile(file)) }))}
          >
            <Icon name="picture" size={16} />
            Add a video or picture
          </FileButton>
          <FileButton small accept="" disabled={work.busy} onFile={(file) => add(() => fingerprint(file))}>
            <Icon name="fingerprint" size={16} />
            Add a fingerprint
          </FileButton>
        </div>
      )}
      {writing && <Spinner label={`Putting ${writing} MB on chain from your wallet…`} />}
      {error && (
        <p role="alert" className={styles.error}>
          {error}
        </p>
      )}
      {asking && (
        <Ask
          question={`Put "${asking.file.name}" on chain as proof?`}
          line={
            <>
              <p>
                {asking.mb} MB: about {groupDigits(asking.fee)} sats, from your wallet. Anything on chain stays there
                for good and anyone can see it, so leave out anything that shows your real name, your face if you would
                rather not, or where you live.
              </p>
              {anonymous && (
                <p>
                  It goes on chain from your wallet, so it could be traced back to you even though your reason is
                  anonymous. A fingerprint cannot.
                </p>
              )}
            </>
          }
          yes="Put it on chain"
          onYes={() => putOnChain(asking)}
          onClose={() => setAsking(null)}
        />
      )}
    </div>
  )
}

function nameOf(proof: Proof): string {
  // The name can be empty: `fileProof` falls back to "proof" only for what it inscribes, and keeps
  // the empty name in the proof itself.
  const name = proof.name || 'a file'
  return proof.kind === 'file' ? `${name} on chain` : `fingerprint of ${name} (${proof.sha256.slice(0, 12)}…)`
}
