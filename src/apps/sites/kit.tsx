/*
 * Lets the user list, open, download and publish folders of code on chain. `Kit` shows one view at
 * a time, the list, the publish page or a folder, and moves between them by setting `view`. A
 * folder is reached from the user's own list or by a typed address, and only the first way brings
 * the `OwnSite` record that announcing and new versions need. `Folder` first reads the versions
 * and then the files of the chosen one, which the file list, the page of a single file and the
 * download all use.
 */
import { useState } from 'react'
import { fromUtf8, toBase64 } from '#common/bytes.ts'
import { formatBytes } from '#common/texts/file-size.ts'
import { counted } from '#common/texts/numbers.ts'
import { slugOf } from '#common/texts/short-text.ts'
import { readVersion, siteVersions } from '#people/sites/store/open-site.ts'
import { announceVersion, listOwnSites, type OwnSite } from '#people/sites/store/own-sites.ts'
import { parseSiteAddress, siteAddressOf } from '#people/sites/store/site-address.ts'
import { type SiteFiles, zipOf } from '#people/sites/store/site-pack.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Field, Select } from '#ui/controls/field.tsx'
import { Empty } from '#ui/empty.tsx'
import { AppTop, Foot, Page } from '#ui/frame/app-frame.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'
import { PublishPage } from './publish-page.tsx'
import styles from './sites.module.css'

interface Place {
  readonly outpoint: string
  /**
   * The key that a sealed folder is read with; null for one that is open to all.
   */
  readonly key: string | null
}

/**
 * When publishing, `site` is the folder that gets a new version; without it, a new folder is put
 * up. In the folder view it is missing if the folder was opened by its address.
 */
type View = { at: 'list' } | { at: 'publish'; site?: OwnSite } | { at: 'folder'; place: Place; site?: OwnSite }

const save = (name: string, bytes: Uint8Array) => window.quenrix.app.saveFile({ name, base64: toBase64(bytes) })

/** The user's folders of code on chain, with all their versions. */
export default function Kit() {
  const [view, setView] = useState<View>({ at: 'list' })
  const own = useRead('code', listOwnSites)
  // A site without an `entry` has nothing on chain to read yet, so this leads to the list instead
  // of a folder.
  const show = (site: OwnSite) =>
    setView(site.entry ? { at: 'folder', place: { outpoint: site.entry, key: site.key }, site } : { at: 'list' })
  if (view.at === 'publish')
    return (
      <PublishPage
        kind="code"
        site={view.site}
        onBack={() => (view.site ? show(view.site) : setView({ at: 'list' }))}
        onPublished={(site) => {
          // Reads the list again, so that it has the new version when the user goes back to it.
          own.again()
          show(site)
        }}
      />
    )
  // The version number is part of the React key. When it goes from 2 to 3, `Folder` is built
  // afresh, which clears the chosen version and the open file and reads the versions again.
  if (view.at === 'folder')
    return (
      <Folder
        key={`${view.place.outpoint} ${view.site?.n}`}
        place={view.place}
        site={view.site}
        onSite={(site) => {
          // Announcing changes the user's record, so the list is read again here, too.
          own.again()
          show(site)
        }}
        onVersion={(site) => setView({ at: 'publish', site })}
        onBack={() => setView({ at: 'list' })}
      />
    )
  return (
    <>
      <AppTop title="Kit" />
      <Page>
        <OpenAddress onOpen={(place) => setView({ at: 'folder', place })} />
        <section>
          <h2>Yours</h2>
          <ReadView
            read={own}
            shape="rows"
            empty={<Empty title="You have no folders yet" text="Every version stays on the chain, whole and dated." />}
          >
            {(sites) => (
              <Rows label="Your folders">
                {sites.map((site) => (
                  <Row
                    key={site.site}
                    title={site.name}
                    line={site.key ? 'sealed' : 'open to all'}
                    side={<small>{site.entry ? `version ${site.n}` : 'not on chain yet'}</small>}
                    onPress={() => show(site)}
                  />
                ))}
              </Rows>
            )}
          </ReadView>
        </section>
      </Page>
      <Foot>
        <Button wide kind="main" onClick={() => setView({ at: 'publish' })}>
          Put up a folder
        </Button>
      </Foot>
    </>
  )
}

function OpenAddress({ onOpen }: { onOpen: (place: Place) => void }) {
  const [text, setText] = useState('')
  const [error, setError] = useState<string | null>(null)
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault()
        // The scheme may be left out: "abc_0" is read as "chain:abc_0". Text that already starts
        // with `chain:` or `void:` keeps its own.
        const place = parseSiteAddress(/^(chain|void):/i.test(text.trim()) ? text : `chain:${text.trim()}`)
        if (place) onOpen(place)
        else setError('That is not the address of a folder on chain.')
      }}
    >
      <Field
        mono
        label="Open a folder"
        placeholder="chain:…"
        enterKeyHint="go"
        error={error}
        value={text}
        onChange={(value) => {
          // The message was about the earlier text, so it goes as soon as the user types.
          setError(null)
          setText(value)
        }}
      />
    </form>
  )
}

interface FolderProps {
  place: Place
  site: OwnSite | undefined
  onSite: (site: OwnSite) => void
  /**
   * Its button is held back while a version still waits to be announced, unless announcing it has
   * just failed.
   */
  onVersion: (site: OwnSite) => void
  onBack: () => void
}

/**
 * Two reads follow each other: the versions give the outpoint that the second read needs to fetch
 * the files.
 */
function Folder({ place, site, onSite, onVersion, onBack }: FolderProps) {
  // The manifest of the given version is read first, because listing the other versions needs it.
  const versions = useRead(place, async (at) => {
    const { manifest } = await readVersion(at.outpoint, at.key)
    return { name: manifest.name, all: await siteVersions(at, manifest) }
  })
  const [chosen, setChosen] = useState<string | null>(null)
  // Until the user picks a version, this is the first of the list, which is the newest. It is
  // undefined while the versions are being read, and then no files are drawn.
  const at = chosen ?? versions.data?.all[0]?.manifest
  // All versions are read with the one key of the folder.
  const shown = useRead(at, (outpoint) => readVersion(outpoint, place.key))
  const [path, setPath] = useState<string | null>(null)
  // Does nothing for a folder that isn't the user's own. Otherwise the updated record goes up to
  // `Kit`, which shows the folder with it.
  const finish = useAction(async () => site && onSite(await announceVersion(site)))
  // The user's own record supplies the name while the versions are being read.
  const name = versions.data?.name ?? site?.name ?? 'Folder'
  // Packs the files of the version on screen, which need not be the newest.
  const download = useAction(async () => {
    if (shown.data) await save(`${slugOf(name)}.zip`, await zipOf(shown.data.files))
  })
  // A path that the shown version lacks gives undefined, and the folder stays on screen. The early
  // return has to come after all hooks, since React needs the same hooks on every render.
  const file = path === null ? undefined : shown.data?.files.get(path)
  if (path !== null && file) return <OneFile path={path} bytes={file} onBack={() => setPath(null)} />
  return (
    <>
      <AppTop title={name} onBack={onBack} back="Your folders" />
      <Page>
        {site?.waiting && (
          <Notice tone="warn" title={`Version ${site.waiting.n} is not announced yet.`}>
            <Button busy={finish.busy} onClick={finish.run}>
              Announce it
            </Button>
            <ErrorLine text={finish.error} />
          </Notice>
        )}
        <ReadView read={versions} loading="Reading its versions…" empty="There is nothing there.">
          {({ all }) => (
            <section className={styles.files}>
              <Select
                label="Version"
                options={all.map(({ n, manifest }, i) => [manifest, i === 0 ? `${n}, the newest` : String(n)])}
                value={at ?? ''}
                onChange={setChosen}
              />
              {shown.data?.manifest.note && <p>{shown.data.manifest.note}</p>}
              <CopyButton text={siteAddressOf(place.outpoint, place.key)}>Copy its address</CopyButton>
            </section>
          )}
        </ReadView>
        {at && (
          <ReadView read={shown} shape="rows" empty="This version has no files.">
            {({ files }) => <Files files={files} onFile={setPath} />}
          </ReadView>
        )}
      </Page>
      <Foot>
        <ErrorLine text={download.error} />
        <Buttons>
          {site && (
            <Button wide disabled={site.waiting !== null && !finish.error} onClick={() => onVersion(site)}>
              New version
            </Button>
          )}
          <Button wide kind="main" busy={download.busy} disabled={!shown.data} onClick={download.run}>
            Download
          </Button>
        </Buttons>
      </Foot>
    </>
  )
}

/**
 * The entries are copied into an array before sorting, so the map that the download also uses
 * keeps its order.
 */
const Files = ({ files, onFile }: { files: SiteFiles; onFile: (path: string) => void }) => (
  <section>
    <h2>{counted(files.size, 'file')}</h2>
    <Rows label="Files">
      {[...files]
        .sort(([a], [b]) => a.localeCompare(b))
        .map(([path, bytes]) => (
          <Row key={path} title={path} side={<small>{formatBytes(bytes.length)}</small>} onPress={() => onFile(path)} />
        ))}
    </Rows>
  </section>
)

/**
 * The most bytes of a text that are drawn. The download has the whole file.
 */
const READ_MAX = 300_000

function OneFile({ path, bytes, onBack }: { path: string; bytes: Uint8Array; onBack: () => void }) {
  // Saves under the last part of the path: "src/main.ts" becomes "main.ts".
  const download = useAction(() => save(path.split('/').at(-1) ?? path, bytes))
  // A zero byte among the first 4000 marks a file as not text. An empty file has none, so it
  // counts as text.
  const isText = !bytes.subarray(0, 4000).includes(0)
  return (
    <>
      <AppTop title={path} onBack={onBack} back="All files" />
      <Page>
        {isText ? (
          <pre className={styles.text}>{fromUtf8(bytes.subarray(0, READ_MAX))}</pre>
        ) : (
          <Empty title="This file is not text" text="Download it to open it." />
        )}
      </Page>
      <Foot help={bytes.length > READ_MAX ? 'Only its beginning is shown.' : undefined}>
        <ErrorLine text={download.error} />
        <Button wide kind="main" busy={download.busy} onClick={download.run}>
          Download
        </Button>
      </Foot>
    </>
  )
}
