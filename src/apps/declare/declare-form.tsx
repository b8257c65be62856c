/*
 * Collects a title, an optional text and proofs in a draft, then declares them as a new claim. The
 * fields write to the draft and render from it. After a successful declaration the draft is
 * finished, a message is left and the view moves to the new claim; if declaring fails, none of
 * these steps run and the text stays.
 */
import { Button } from '#ui/controls/button.tsx'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Field, TextBox } from '#ui/controls/field.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { useTellWhoLeft, useWork } from '#ui/use-work.ts'
import styles from './declare.module.css'
import { ProofPicker } from './proofs/proof-picker.tsx'
import { ABOUT_MAX, type Claim, declareTitle, TITLE_MAX } from './say.ts'
import type { Around } from './view.ts'

/** The form for declaring oneself the best at something. */
export function DeclareForm({ title: start, around }: { title: string; around: Around }) {
  // The key contains the title the form was opened with, not the one being typed, so it stays the
  // same during typing, and forms opened from different titles have separate drafts.
  const draft = writingAt<Claim>(`zez claim ${start}`, { title: start, about: '', proofs: [] })
  const { change } = draft
  const claim = useDraft(draft)
  const { title, about, proofs } = claim
  const work = useWork(around.tell)
  const tellWhoLeft = useTellWhoLeft()

  const declare = () =>
    work.run(async () => {
      // Everything below needs this to succeed first, and the txid it returns is the address of
      // the new claim.
      const txid = await declareTitle(claim)
      draft.done(claim)
      tellWhoLeft({ tone: 'good', text: `Declared: you are the best at ${title.trim()}.` })
      // The slug is not known here. ClaimView finds it when it first reads the claim and then
      // corrects the place.
      around.go({ at: 'claim', txid, title: title.trim(), slug: null })
    })

  return (
    <>
      <Page column label="Declare">
        <Field
          label="I am the best at"
          placeholder="whistling, sourdough, parallel parking"
          maxLength={TITLE_MAX}
          className={styles.claimed}
          value={title}
          onChange={(title) => change({ title })}
        />
        <TextBox label="Why (optional)" maxLength={ABOUT_MAX} value={about} onChange={(about) => change({ about })} />
        <section className={styles.section}>
          <h2 className={styles.minor}>Proof (optional)</h2>
          <p className={styles.note}>
            A video or pictures go on chain from your wallet, for anyone to see. A certificate or an award usually has
            your real name on it, so for one of those add only its fingerprint: the file stays with you, and anyone you
            show it to can check it is the one you named.
          </p>
          <ProofPicker proofs={proofs} onProofs={(next) => change({ proofs: next(draft.now().proofs) })} work={work} />
        </section>
      </Page>
      <Foot help="Signed by your identity, so everyone can see it is you. The network pays for it.">
        <Button wide kind="main" busy={work.busy} disabled={!title.trim()} onClick={declare}>
          Declare it
        </Button>
      </Foot>
    </>
  )
}
