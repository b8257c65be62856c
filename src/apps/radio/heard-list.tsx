/*
 * Draws the radio's controls and a card for each transaction heard. It holds no state: the list
 * and the switches come in as props, and each press goes back out through a callback. A card's
 * state decides whether it offers a button, shows progress or tells the network's answer.
 */
import { formatBsv } from '#common/texts/money.ts'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { Empty } from '#ui/empty.tsx'
import { Card } from '#ui/lists/card.tsx'
import type { Heard } from './heard.ts'
import styles from './radio.module.css'
import { clipAddress } from './send-part.tsx'
import type { TxOutput } from './summary.ts'

interface HeardListProps {
  heard: readonly Heard[]
  /**
   * Whether a transaction is to be handed on as soon as it is heard, without a press on its card.
   */
  isQuick: boolean
  setQuick: (isQuick: boolean) => void
  isListening: boolean
  isBusy: boolean
  onListen: () => void
  onStop: () => void
  onPass: (one: Heard) => void
}

/**
 * The raw bytes serve as the key of a row, which works because withHeard never lists the same
 * bytes twice.
 */
export const HeardList = ({
  heard,
  isQuick,
  setQuick,
  isListening,
  isBusy,
  onListen,
  onStop,
  onPass,
}: HeardListProps) => (
  <>
    {isListening ? (
      <Button wide onClick={onStop}>
        ■ Stop listening
      </Button>
    ) : (
      <Button kind="main" wide busy={isBusy} onClick={onListen}>
        ● Listen
      </Button>
    )}
    <Check switch label="Hand on what I hear at once" checked={isQuick} onChange={setQuick} />
    {heard.length === 0 && (
      <Empty
        title="Nothing heard yet."
        text="Packets are heard from another device playing them, or from a radio's speaker."
      />
    )}
    <ol className={styles.heard}>
      {heard.map((one) => (
        <li key={one.raw}>
          <HeardCard {...one} onPass={() => onPass(one)} />
        </li>
      ))}
    </ol>
  </>
)

const clock = new Intl.DateTimeFormat('en-GB', { timeStyle: 'medium' })

/**
 * Data is tested first, so such an output shows neither amount nor address. An output without an
 * address is named as a script.
 */
const outputText = ({ satoshis, to, isData }: TxOutput) =>
  isData ? 'data' : `${formatBsv(satoshis)} BSV to ${to ? clipAddress(to) : 'a script'}`

/**
 * The button is there for "heard" and "late" only, so a transaction under way can't be handed on
 * twice from here, and a refusal stays final. The text in said is a txid after "sent" and a reason
 * after "refused". At most four outputs are listed, but the sum covers the whole transaction.
 */
const HeardCard = ({ tx, at, state, said, onPass }: Heard & { onPass: () => void }) => (
  <Card className={state === 'sent' ? styles.sent : undefined}>
    <div className={styles.head}>
      <b>
        {formatBsv(tx.total)} BSV <small className="quiet">in all</small>
      </b>
      <time className="quiet">{clock.format(at)}</time>
    </div>
    <ul className="quiet">
      {tx.outputs.slice(0, 4).map((output, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an output is known by its place.
        <li key={i}>{outputText(output)}</li>
      ))}
    </ul>
    <code className="quiet">{tx.txid.slice(0, 12)}…</code>
    {state === 'late' && <p className="quiet">It is not on the network yet. Try again once there is a connection.</p>}
    {(state === 'heard' || state === 'late') && (
      <Button kind="main" wide onClick={onPass}>
        Hand it to the network
      </Button>
    )}
    {state === 'sending' && <p className="quiet">Handing it on…</p>}
    {state === 'sent' && <p>On the network: {said.slice(0, 16)}…</p>}
    {state === 'refused' && <p className={styles.refused}>{said}</p>}
  </Card>
)
