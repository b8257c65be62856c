import { useState } from 'react'
import { fromUtf8 } from '#common/bytes.ts'
import { formatBytes } from '#common/texts/file-size.ts'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { readOwnFee } from '#people/pictures/own-fee.ts'
import { type OwnSite, pageOf, publishSite, publishVersion } from '#people/sites/store/own-sites.ts'
import { filesOf, packSite, type SiteFiles } from '#people/sites/store/site-pack.ts'
import { Button } from '#ui/controls/button.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { CAN_CHOOSE_FOLDERS } from '#ui/controls/choose-files.ts'
import { Field } from '#ui/controls/field.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { AppTop, Foot, Page } from '#ui/frame/app-frame.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { siteCsp } from '#ui/strangers/policies.ts'
import { siteHead } from '#ui/strangers/site-head.ts'
import { pageText } from '#ui/strangers/site-text.ts'
import { StrangersPage } from '#ui/strangers/strangers-page.tsx'
import { UploadProgress } from '#ui/upload-progress.tsx'
import { useAction } from '#ui/use-action.ts'
import { FilesButton } from './files-button.tsx'
import styles from './sites.module.css'

export interface SiteDraft {
  readonly name: string
  readonly files: SiteFiles
}

interface PublishPageProps {
  kind: OwnSite['kind']
  /** The one that gets a new version; none: it is new. */
  site?: OwnSite | undefined
  draft?: SiteDraft | undefined
  onBack: () => void
  onPublished: (site: OwnSite) => void
}

const FOR_GOOD = 'What is there once stays there for good.'
const WHO = { open: 'Open to all', sealed: 'Sealed' } as const

const WORDS = {
  site: { title: 'A new site', files: 'One page, a folder, or a zip of it. It begins with index.html.' },
  code: { title: 'A new folder', files: 'Files, a folder, or a zip of it.' },
} as const

/** What the page calls itself, else the folder or the file. */
function nameOf([first]: readonly File[], files: SiteFiles): string {
  const page = files.get(pageOf(files) ?? '')
  const title = page && /<title>([^<]+)/i.exec(fromUtf8(page))?.[1]?.trim()
  return title || first?.webkitRelativePath.split('/')[0] || (first?.name.replace(/\.\w+$/, '') ?? '')
}

/** Puts a site or a folder of code on chain, or a new version of one. */
export function PublishPage({ kind, site, draft, onBack, onPublished }: PublishPageProps) {
  const [files, setFiles] = useState<SiteFiles>(draft?.files ?? new Map())
  const [name, setName] = useState(site?.name ?? draft?.name ?? '')
  const [note, setNote] = useState('')
  const [who, setWho] = useState<keyof typeof WHO>('open')
  const [offer, setOffer] = useState<{ size: number; fee: number } | null>(null)
  const choose = useAction(async (chosen: File[]) => {
    const found = await filesOf(chosen)
    setFiles(found)
    if (!name) setName(nameOf(chosen, found))
  })
  const version = { name: name.trim(), about: '', ...(note.trim() && { note: note.trim() }), files }
  const ask = useAction(async () => {
    const manifest = { kind, site: '', owner: '', name, about: '' }
    const size = (await packSite({ manifest, files })).length
    setOffer({ size, fee: await readOwnFee(size) })
  })
  const publish = useAction(async () => {
    const made = site ? await publishVersion(site, version) : await publishSite(kind, version, who === 'sealed')
    onPublished(made)
  })
  const start = kind === 'site' ? pageOf(files) : undefined
  const bytes = [...files.values()].reduce((sum, file) => sum + file.length, 0)
  const problem = kind === 'site' && files.size > 0 && !start ? 'A site needs a page: index.html.' : null
  return (
    <>
      <AppTop title={site ? `${site.name}: a new version` : WORDS[kind].title} onBack={onBack} />
      <Page>
        <section className={styles.files}>
          <div>
            <FilesButton disabled={choose.busy} onFiles={(chosen) => void choose.run(chosen)}>
              Choose files
            </FilesButton>
            {CAN_CHOOSE_FOLDERS && (
              <FilesButton folder disabled={choose.busy} onFiles={(chosen) => void choose.run(chosen)}>
                Choose a folder
              </FilesButton>
            )}
          </div>
          <small>{files.size > 0 ? `${counted(files.size, 'file')}, ${formatBytes(bytes)}` : WORDS[kind].files}</small>
          <ErrorLine text={choose.error ?? problem} />
        </section>
        {start && (
          <div className={styles.preview}>
            <StrangersPage
              key={`${files.size} ${bytes}`}
              title="How it looks"
              html={pageText(files, start)}
              policy={siteCsp()}
              head={siteHead({ hash: '' })}
            />
          </div>
        )}
        <Field label="Name" maxLength={60} value={name} onChange={setName} />
        {site ? (
          <Field label="What is new" maxLength={300} value={note} onChange={setNote} />
        ) : (
          <section className={styles.files}>
            <Choices label="Who reads it" options={WHO} value={who} onChange={setWho} />
            <small>
              {who === 'open'
                ? 'Everybody finds and reads it.'
                : 'A .void address: only who has it can read it and write on its board. Your wallet keeps it; nobody else can give it back to you.'}
            </small>
          </section>
        )}
      </Page>
      <Foot>
        <ErrorLine text={ask.error} />
        <Button
          wide
          kind="main"
          busy={ask.busy}
          disabled={files.size === 0 || !name.trim() || problem !== null}
          onClick={ask.run}
        >
          Publish
        </Button>
      </Foot>
      {offer && (
        <Ask
          question={`Put ${name.trim()} on chain?`}
          line={publish.busy ? <UploadProgress before={FOR_GOOD} /> : FOR_GOOD}
          facts={{ Size: formatBytes(offer.size), 'You pay': `about ${groupDigits(offer.fee)} sats` }}
          yes="Publish"
          busy={publish.busy}
          error={publish.error}
          onYes={publish.run}
          onClose={() => setOffer(null)}
        />
      )}
    </>
  )
}
