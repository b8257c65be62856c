import { useState } from 'react'
import { fromUtf8 } from '#common/bytes.ts'
import { formatBytes } from '#common/texts/file-size.ts'
import { counted } from '#common/texts/numbers.ts'
import { readOwnFee } from '#people/pictures/own-fee.ts'
import { type OwnSite, pageOf, publishSite, publishVersion } from '#people/sites/store/own-sites.ts'
import { filesOf, packSite, type SiteFiles } from '#people/sites/store/site-pack.ts'
import { Button } from '#ui/controls/button.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { CAN_CHOOSE_FOLDERS } from '#ui/controls/choose-files.ts'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Field, TextBox } from '#ui/controls/field.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { AppTop, Foot, Page } from '#ui/frame/app-frame.tsx'
import { MinersFee } from '#ui/money/price.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { siteCsp } from '#ui/strangers/policies.ts'
import { siteHead } from '#ui/strangers/site-head.ts'
import { pageText } from '#ui/strangers/site-text.ts'
import { StrangersPage } from '#ui/strangers/strangers-page.tsx'
import { UploadProgress } from '#ui/upload-progress.tsx'
import { useAction } from '#ui/use-action.ts'
import { FilesButton } from './files-button.tsx'
import styles from './sites.module.css'
import { headingOf, writtenSite } from './written-page.ts'

export interface SiteDraft {
  readonly name: string
  readonly files: SiteFiles
}

interface PublishPageProps {
  kind: OwnSite['kind']
  /** The site that gets a new version; missing for a new site. */
  site?: OwnSite
  draft?: SiteDraft
  onBack: () => void
  onPublished: (site: OwnSite) => void
}

const FOR_GOOD = 'What you put there stays there for good.'
const WHO = { open: 'Open to all', sealed: 'Sealed' } as const

const WORDS = {
  site: { title: 'A new site', files: 'One page, a folder, or a zip of it. It begins with index.html.' },
  code: { title: 'A new folder', files: 'Files, a folder, or a zip of it.' },
} as const

/** The form before the user has typed anything: no text, and open to all. */
const EMPTY: { text: string; who: keyof typeof WHO } = { text: '', who: 'open' }

/** The page's own title, or else the name of the folder or the file. */
function nameOf([first]: readonly File[], files: SiteFiles): string {
  const page = files.get(pageOf(files) ?? '')
  const title = page && /<title>([^<]+)/i.exec(fromUtf8(page))?.[1]?.trim()
  return title || first?.webkitRelativePath.split('/')[0] || (first?.name.replace(/\.\w+$/, '') ?? '')
}

/** Puts a site or a folder of code on chain, or a new version of one. */
export function PublishPage({ kind, site, draft, onBack, onPublished }: PublishPageProps) {
  const writing = writingAt(`${kind} ${site?.site ?? 'new'}`, EMPTY)
  const page = useDraft(writing)
  const [chosen, setChosen] = useState<SiteFiles>(draft?.files ?? new Map())
  const isWritten = kind === 'site' && chosen.size === 0 && page.text.trim() !== ''
  const files = isWritten ? writtenSite(page.text) : chosen
  /** What the preview below shows. A page that is being typed appears there when the user leaves the field. */
  const [{ seen, round }, setSeen] = useState({ seen: files, round: 0 })
  const show = (next: SiteFiles) => setSeen({ seen: next, round: round + 1 })
  const [name, setName] = useState(site?.name ?? draft?.name ?? headingOf(page.text))
  const [note, setNote] = useState('')
  const [offer, setOffer] = useState<{ size: number; fee: number } | null>(null)
  const choose = useAction(async (given: File[]) => {
    const found = await filesOf(given)
    setChosen(found)
    show(found)
    if (!name) setName(nameOf(given, found))
  })
  const write = (text: string) => {
    // The site's name follows the heading until the user types a name.
    if (name === headingOf(page.text)) setName(headingOf(text))
    writing.change({ text })
  }
  const version = { name: name.trim(), about: '', ...(note.trim() && { note: note.trim() }), files }
  const ask = useAction(async () => {
    const manifest = { kind, site: '', owner: '', name, about: '' }
    const size = (await packSite({ manifest, files })).length
    setOffer({ size, fee: await readOwnFee(size) })
  })
  const publish = useAction(async () => {
    const made = site ? await publishVersion(site, version) : await publishSite(kind, version, page.who === 'sealed')
    writing.done(page, isWritten ? {} : { text: page.text })
    // When the user writes the next version of this page, the form starts with the same text.
    if (isWritten) writingAt(`${kind} ${made.site}`, EMPTY).change(page)
    onPublished(made)
  })
  const bytes = [...chosen.values()].reduce((sum, file) => sum + file.length, 0)
  const start = kind === 'site' ? pageOf(seen) : undefined
  const problem = kind === 'site' && files.size > 0 && !pageOf(files) ? 'A site needs a page: index.html.' : null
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
          <small>{chosen.size > 0 ? `${counted(files.size, 'file')}, ${formatBytes(bytes)}` : WORDS[kind].files}</small>
          <ErrorLine text={choose.error ?? problem} />
        </section>
        {kind === 'site' && chosen.size === 0 && (
          <TextBox
            label="Or write it here"
            rows={6}
            placeholder={'The first line is the heading.\nThe rest goes below it.'}
            value={page.text}
            onChange={write}
            onBlur={() => show(files)}
          />
        )}
        <Field label="Name" maxLength={60} value={name} onChange={setName} />
        {site ? (
          <Field label="What is new" maxLength={300} value={note} onChange={setNote} />
        ) : (
          <section className={styles.files}>
            <Choices label="Who reads it" options={WHO} value={page.who} onChange={(who) => writing.change({ who })} />
            <small>
              {page.who === 'open'
                ? 'Anyone can find and read it.'
                : 'A .void address: only people who have it can read the site and write on its board. Your wallet keeps it; nobody else can give it back to you.'}
            </small>
          </section>
        )}
        {/* Keep this at the very end. It can appear while the user is pressing something, and must not move a button
            away. */}
        {start && (
          <div className={styles.preview}>
            <StrangersPage
              key={round}
              title="How it looks"
              html={pageText(seen, start)}
              policy={siteCsp()}
              head={siteHead({ hash: '' })}
            />
          </div>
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
          facts={{ Size: formatBytes(offer.size), 'You pay': <MinersFee sats={offer.fee} /> }}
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
