/*
 * Draws the dialog for one asset: a model or a picture on top, then traits, warnings and details,
 * and a footer that is either the send form or a row of buttons. Pictures and detail rows are
 * computed from the item once and reused while the same item object is shown. The proof is held by
 * the caller and looked up by outpoint, so this dialog only starts it and reads its result. A sent
 * piece closes the dialog when the form is closed, while a cancelled form leads back to the
 * buttons.
 */
import { useId, useMemo, useState } from 'react'
import { shortMiddle } from '#common/texts/short-text.ts'
import type { Attribute, WalletState } from '#common/types/wallet.ts'
import { ExplorerButtons } from '#pieces/bulk/explorer-buttons.tsx'
import { ArtThumb } from '#pieces/viewers/art-thumb.tsx'
import { ModelStage } from '#pieces/viewers/model-stage.tsx'
import { PieceCardStage } from '#pieces/viewers/piece-card-stage.tsx'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Modal } from '#ui/dialogs/modal.tsx'
import { Notice } from '#ui/notice.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import type { AssetItem } from '../items/item.ts'
import styles from './piece-detail.module.css'
import { SendPanel } from './send-panel.tsx'
import type { useProof } from './use-proof.ts'
import { Warnings } from './warnings.tsx'

interface PieceDetailProps {
  item: AssetItem
  /**
   * Only passed on to the send form, where it chooses the hint about what moves to the new
   * address.
   */
  isSigil: boolean
  /**
   * What `useProof` returned to the caller. It remembers one outpoint at a time, so a proof
   * started for another piece replaces this one's result.
   */
  proof: ReturnType<typeof useProof>
  /** Filters the list of pieces by this trait. */
  onTrait: (trait: Attribute) => void
  /**
   * Gets the wallet state that came back from sending. This happens while the form still shows its
   * success message, so the dialog must cope with a new state before it is closed.
   */
  onState: (state: WalletState) => void
  /**
   * Also called when the send form is closed after a piece was sent. Cancelling the form does not
   * call it.
   */
  onClose: () => void
}

/** Shows one piece and its details. The user can send it or prove its origin here. */
export function PieceDetail({ item, isSigil, proof, onTrait, onState, onClose }: PieceDetailProps) {
  // Links the dialog to its heading, so that the piece's name serves as the dialog's label.
  const id = useId()
  // Chooses the footer: true shows the send form, false the proof, picture and explorer buttons.
  const [sending, setSending] = useState(false)
  // Set by the send form around its call to the wallet and handed to the dialog. The form must
  // reset it after a failure too, or the dialog would stay busy.
  const [busy, setBusy] = useState(false)
  const { name, collection, attributes, key, txid, transferable, contentType, reference } = item
  // `looks` and `detail` are functions that build their result anew at each call, so both run once
  // per item and not again when `busy` or the proof changes. In `carded`, `detail` is the finished
  // list of rows and no longer a function; the picture card and the details section share it. A
  // new item object for the same piece computes both again.
  const { looks, carded } = useMemo(() => {
    const shown = item.looks()
    return { looks: shown, carded: { ...item, imageUrls: shown.imageUrls, detail: item.detail() } }
  }, [item])
  // The default only covers a missing `glow`; one that is already null stays null, so the viewers
  // get a tint or null.
  const { imageUrls, modelUrls, glow = null } = looks
  // Undefined if the piece has no picture, as with a piece whose own file is a 3D model. The "Full
  // size" button is then left out.
  const [picture] = imageUrls
  const proved = proof.of(key)
  // A run first stores the outpoint without a sentence and adds `said` at the end, whether the
  // proof worked or failed. A record without `said` therefore means that the proof is still
  // running, and the button stays disabled meanwhile.
  const proving = proved !== null && proved.said === undefined

  return (
    <Modal labelledBy={id} busy={busy} onClose={onClose} className={styles.dialog ?? ''}>
      <div className={styles.frame}>
        <div className={styles.body}>
          {modelUrls.length > 0 ? (
            <ModelStage
              urls={modelUrls}
              name={name}
              posterUrls={imageUrls}
              glow={glow}
              fallback={
                <div className={styles.instead}>
                  <ArtThumb
                    urls={imageUrls}
                    reference={reference}
                    contentType={contentType}
                    alt="Artwork"
                    glow={glow}
                  />
                </div>
              }
            />
          ) : (
            <PieceCardStage selected={carded} />
          )}
          <header>
            <h2 id={id}>{name}</h2>
            <p>{collection}</p>
          </header>
          {attributes.length > 0 && (
            <section>
              <h3>
                Traits <small>{attributes.length}</small>
              </h3>
              <div className={styles.traits}>
                {attributes.map((trait) => (
                  <button
                    key={`${trait.name}|${trait.value}`}
                    type="button"
                    title={`Show everything with ${trait.name}: ${trait.value}`}
                    onClick={() => onTrait(trait)}
                  >
                    <small>{trait.name}</small>
                    <span>
                      {trait.value} {trait.rarity && <i>{trait.rarity}</i>}
                    </span>
                  </button>
                ))}
              </div>
            </section>
          )}
          <section>
            <h3>Details</h3>
            <Warnings item={item} />
            <dl className={styles.rows}>
              {carded.detail.map(([label, value]) => (
                <div key={label}>
                  <dt>{label}</dt>
                  <dd>{isId(value) ? <Id text={value} /> : value}</dd>
                </div>
              ))}
            </dl>
          </section>
        </div>
        <footer className={styles.foot}>
          {sending ? (
            <SendPanel
              outpoint={key}
              name={name}
              isSigil={isSigil}
              onBusy={setBusy}
              onState={onState}
              onClose={(isSent) => (isSent ? onClose() : setSending(false))}
            />
          ) : (
            <>
              {proving && (
                <Notice>
                  Walking this item back to where it was made, and checking every step against the blocks…
                </Notice>
              )}
              {proved?.said && <Notice tone={proved.proven ? 'good' : 'bad'}>{proved.said}</Notice>}
              <div className={styles.pills}>
                <Pill disabled={proving} onClick={() => proof.run(key)}>
                  Prove origin
                </Pill>
                {picture && <Pill onClick={() => openExternalUrl(picture)}>Full size</Pill>}
                <ExplorerButtons target={{ txid, outpoint: key }} />
              </div>
              <Buttons>
                <Button wide onClick={onClose}>
                  Close
                </Button>
                {transferable && (
                  <Button wide kind="main" onClick={() => setSending(true)}>
                    Send
                  </Button>
                )}
              </Buttons>
            </>
          )}
        </footer>
      </div>
    </Modal>
  )
}

/** Whether a value looks like an outpoint, an address or a hash. */
const isId = (value: string): boolean => /^[\w.]{26,}$/.test(value)

/**
 * Shortens only what is shown: an outpoint of 66 characters appears as its first 8 and last 6,
 * while the button copies the full text.
 */
const Id = ({ text }: { text: string }) => (
  <CopyButton kind="quiet" className={styles.id} text={text} title={`Copy ${text}`}>
    {shortMiddle(text, 8, 6)}
  </CopyButton>
)
