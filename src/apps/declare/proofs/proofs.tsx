// Proofs as everybody sees them.

import { useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { contentUrl } from '#people/pictures/references.ts'
import type { Proof } from '#people/zez.ts'
import { FileButton } from '#ui/controls/file-button.tsx'
import { Icon } from '#ui/icon.tsx'
import { Notice } from '#ui/notice.tsx'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { isSameFile } from './proof-files.ts'
import styles from './proofs.module.css'

/** `owner` names the person who keeps the files behind the fingerprints. */
export function Proofs({ proofs, owner }: { proofs: readonly Proof[]; owner: string }) {
  // Files on chain come first and fingerprints after them, each group in its given order. Telling
  // the kinds apart also narrows the type, since only a file has a `ref` and only a fingerprint
  // has a `sha256`.
  const files = proofs.filter((proof) => proof.kind === 'file')
  const prints = proofs.filter((proof) => proof.kind === 'fingerprint')
  // Where `contentUrl` gives null, `src` becomes undefined. Anything whose type doesn't start with
  // `video/` is shown as a picture.
  return (
    <>
      {files.length > 0 && (
        <ul className={styles.files}>
          {files.map(({ ref, type, name }) => (
            <li key={ref}>
              <figure>
                {type.startsWith('video/') ? (
                  // biome-ignore lint/a11y/useMediaCaption: the videos that people add as proof have no captions.
                  <video src={contentUrl(ref) ?? undefined} controls preload="metadata" />
                ) : (
                  <StrangersPicture src={contentUrl(ref) ?? undefined} alt="" loading="lazy" />
                )}
                <figcaption>{name || 'on chain'}</figcaption>
              </figure>
            </li>
          ))}
        </ul>
      )}
      {prints.map((print) => (
        <Fingerprint key={print.sha256} {...print} owner={owner} />
      ))}
    </>
  )
}

/**
 * Shows only the first 16 digits, but a check compares the whole hash. `isSameFile` lowercases the
 * claimed one, so a fingerprint written in capitals matches as well.
 */
function Fingerprint({ sha256, name, owner }: { sha256: string; name: string; owner: string }) {
  const [found, setFound] = useState<{ tone: 'good' | 'bad'; text: string } | null>(null)
  // Failure has its own handler, so a file that can't be read shows its error and is not reported
  // as a different file. Each result replaces the one before.
  const check = (file: File) =>
    isSameFile(file, sha256).then(
      (same) => setFound(same ? { tone: 'good', text: 'the same file' } : { tone: 'bad', text: 'not that file' }),
      (error) => setFound({ tone: 'bad', text: messageOf(error) }),
    )
  return (
    <div className={styles.print}>
      <Icon name="fingerprint" />
      <p>
        Fingerprint of <b>{name || 'a file'}</b>: <code>{sha256.slice(0, 16)}</code>… The file stays with {owner}; if
        they show it to you, check it here.
      </p>
      <FileButton small accept="" onFile={(file) => void check(file)}>
        Check a file
      </FileButton>
      {found && <Notice tone={found.tone}>{found.text}</Notice>}
    </div>
  )
}
