/*
 * Shows the form for minting a Sigil, runs the mint, and reports on it line by line. The fields
 * are gathered in one form object, which is handed as a whole to mintSigil. While that runs, it
 * calls back with lines for the log and with the parts made so far, so the page fills up before
 * the mint has ended. A failure becomes one more line in the log. The form object's identity also
 * decides whether the button may be pressed again.
 */
import { useEffect, useRef, useState } from 'react'
import { messageOf, plainErrorText } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { parseJson } from '#common/json.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field, FileField, TextBox } from '#ui/controls/field.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Card } from '#ui/lists/card.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { useAction } from '#ui/use-action.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import styles from '../mint.module.css'
import { mintSigil, NEW_SIGIL, type SigilForm, type SigilMade } from './mint-sigil.ts'

export function SigilMint() {
  const [form, setForm] = useState(NEW_SIGIL)
  const [made, setMade] = useState<SigilMade>({})
  const [log, setLog] = useState<readonly string[]>([])
  /**
   * The form that was minted last. It can't be minted again until something in it changes, because there is only one of
   * a kind.
   */
  const [minted, setMinted] = useState<SigilForm | null>(null)
  // Each change builds a new form object, and that is what lets the button tell an edited form
  // from the minted one by comparing identity. Changing the form in place would leave the button
  // disabled after an edit. Merging into the state before, not into the rendered form, keeps two
  // changes made in quick succession.
  const change = (fields: Partial<SigilForm>) => setForm((before) => ({ ...before, ...fields }))
  const say = (line: string) => setLog((lines) => [...lines, line])
  // This is a function and not a value, so the mint can ask when it ends, perhaps long after the
  // click, whether the page is still on show.
  const isShown = useIsShown()
  const lines = useRef<HTMLPreElement>(null)
  // Scroll to the log, which may be out of sight.
  useEffect(() => {
    if (log.length > 0) lines.current?.scrollIntoView({ block: 'nearest' })
  }, [log])

  const mint = useAction(async () => {
    // The results of the run before stay on the page until mintSigil reports its first line. If it
    // fails before that, for instance because the form is refused, the earlier log and outpoints
    // are still there and the error is added below them.
    let started = false
    const first = (line: string) => {
      if (!started) {
        setLog([])
        setMade({})
      }
      started = true
      say(line)
    }
    try {
      // Parts are merged as they arrive, so a cover that was made stays listed even if a later
      // step throws.
      await mintSigil(form, (parts) => setMade((before) => ({ ...before, ...parts })), first)
      // This is the form as it was when the run began. If a field was edited meanwhile, the
      // current form is another object and the button doesn't say "Minted".
      setMinted(form)
      if (!isShown())
        announce('quenrix:told', { tone: 'good', text: `${form.name.trim()} is minted: it is in your wallet.` })
    } catch (error) {
      // "Stopped:" appears only if the run had reported something; an error before the first line
      // is shown as its bare message.
      const text = started ? `Stopped: ${plainErrorText(messageOf(error))}` : messageOf(error)
      say(text)
      if (!isShown()) announce('quenrix:told', { tone: 'bad', text: `Minting ${form.name.trim()}: ${text}` })
    }
  })
  const readJson = async (file: File | null) => {
    // Clearing the file drops its JSON but keeps the name it may have filled in.
    if (!file) return change({ json: {} })
    const json = parseJson(await file.text().catch(() => ''))
    // An array and null both have the type "object", so they are ruled out separately. The return
    // leaves the JSON of an earlier file in the form.
    if (typeof json !== 'object' || json === null || Array.isArray(json)) return say('That JSON could not be read.')
    const fields = json as SigilForm['json']
    // Spreading false adds nothing, so a JSON without a text as its name leaves the typed name
    // alone.
    change({ json: fields, ...(typeof fields.name === 'string' && { name: fields.name }) })
  }
  return (
    <>
      <Page label="One of a kind">
        <div className={styles.middle}>
          <h2>Mint a Sigil</h2>
          <p className={styles.quiet}>
            An interactive collectible: one HTML file that plays, and a cover picture for wallets that only show
            pictures. Both go on chain from this wallet; your keys never leave it.
          </p>
          <FileField label="The HTML (the piece itself)" accept=".html,text/html" onFile={(html) => change({ html })} />
          <FileField label="The cover (PNG)" accept="image/png,image/*" onFile={(cover) => change({ cover })} />
          <FileField label="Its JSON (name, description, traits), optional" onFile={(file) => void readJson(file)} />
          <Field label="Name" placeholder="Arcade Vyk" value={form.name} onChange={(name) => change({ name })} />
          <div className={styles.pair}>
            <Field label="Collection" value={form.collection} onChange={(collection) => change({ collection })} />
            <Field label="Series" value={form.series} onChange={(series) => change({ series })} />
          </div>
          <p className={styles.quiet}>
            Three things go on chain: the cover and the HTML as 1Sat inscriptions (the HTML plays from its own address),
            then the <b>Sigil token</b>: the JSON with both addresses, minted the way our first Gorplets and the Zevizo
            were, single-signature, so you alone move it and nobody co-signs.
          </p>
          {log.length > 0 && (
            <pre ref={lines} role="log" className={styles.log}>
              {log.join('\n')}
            </pre>
          )}
          {(made.cover || made.html) && (
            <Card>
              <Made name="Cover" outpoint={made.cover} />
              <Made name="HTML (plays)" outpoint={made.html} />
              <Made name="Sigil token" outpoint={made.token} />
              {made.json && <TextBox label="The JSON" mono readOnly rows={8} value={made.json} />}
            </Card>
          )}
        </div>
      </Page>
      <Foot>
        <Button kind="main" wide busy={mint.busy} disabled={minted === form} onClick={() => void mint.run()}>
          {mint.busy ? 'Minting…' : minted === form ? 'Minted' : 'Mint'}
        </Button>
      </Foot>
    </>
  )
}

function Made({ name, outpoint }: { name: string; outpoint: string | undefined }) {
  // The card appears with the first cover or HTML, so the rows of parts that aren't made yet have
  // to stay away.
  if (!outpoint) return null
  // The transaction id is what stands before the first underscore: "ab12_0" gives "ab12". The
  // explorer takes that id, while the content address takes the whole outpoint.
  const [txid = ''] = outpoint.split('_')
  return (
    <div className={styles.made}>
      <b>{name}</b> <code>{outpoint}</code>
      <span>
        <Pill onClick={() => openExternalUrl(`${hosts.explorerPages}/tx/${txid}`)}>WhatsOnChain</Pill>
        <Pill onClick={() => openExternalUrl(`${hosts.content[0]}/content/${outpoint}`)}>open from the chain</Pill>
      </span>
    </div>
  )
}
