import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import type { HiddenYours } from '#common/types/facade-wallet.ts'
import { identityOf, numbersAt, numbersOf } from '#people/numbers.ts'
import { setSignerIdentity } from '#people/signer.ts'
import { Button } from '#ui/controls/button.tsx'
import { Notice } from '#ui/notice.tsx'
import { useHolders } from '#ui/people/use-people.ts'
import type { Shell } from '../phone/shell.ts'
import {
  hiddenYoursTexts,
  identityOffer,
  identitySourceOf,
  newIdentitySource,
  nowSeenText,
  offerTexts,
} from './identity-offer.ts'
import styles from './notes.module.css'
import { type Dismissal, dismiss, readDismissed, recentlyCheckedIds, rememberChecked } from './who-on-sites.ts'

type Found = HiddenYours['found'][number]

/**
 * Asks whether websites should know the user by the identity of another wallet. This component remembers the answers,
 * so it stays mounted while the wallet is open. Its questions appear on the present screen, if that has a place for
 * them.
 */
export default function SitesIdentityNote({ shell }: { shell: Shell }) {
  const { wallet, busy, run, onState } = shell
  const holders = useHolders()
  const [dismissed, setDismissed] = useState(readDismissed)
  const [putOff, setPutOff] = useState<ReadonlySet<string>>(new Set())
  const [suggested, setSuggested] = useNewWallet(shell)
  const [hidden, setHidden] = useHiddenYours(dismissed)
  const [done, setDone] = useState<string | null>(null)

  const front = identitySourceOf(wallet)
  const turnDown = (entry: Dismissal) => setDismissed(dismiss(entry))
  // An identity that the user has just switched away from is not offered again.
  const frontAddress = front ? identityOf(wallet, front.id) : null
  const before = useRef(frontAddress)
  useEffect(() => {
    if (before.current && frontAddress && before.current !== frontAddress)
      setDismissed(dismiss(`who:${before.current}`))
    before.current = frontAddress
  }, [frontAddress])

  const offer = identityOffer(wallet, holders, { addedSourceId: suggested, putOff, dismissed })
  const use = (chosen: NonNullable<typeof offer>) =>
    run(async () => {
      onState(await setSignerIdentity(chosen.source.id))
      setSuggested(null)
      setDone(nowSeenText(chosen))
    })
  const drop = (one: Found) => setHidden((list) => list.filter((other) => other !== one))
  const add = (one: Found) =>
    run(async () => {
      const added = await window.quenrix.wallet.addYoursFrom(one.sourceId, 'Yours')
      onState(added.state)
      drop(one)
      setSuggested(added.sourceId)
    })

  if (!shell.questionPlace) return null
  return createPortal(
    <>
      {done && (
        <Notice tone="good">
          {done}
          <div className={styles.buttons}>
            <Button title="Click to close" onClick={() => setDone(null)}>
              OK
            </Button>
          </div>
        </Notice>
      )}
      {offer && (
        <Question
          {...offerTexts(offer, front?.label ?? 'your wallet', front ? numbersOf(wallet, front.id, holders) : [])}
          // Thieves give away wallets with a user number in them, which brings up this question.
          warning="What you are paid will then go into that wallet, and so will your change. Press “Not now” if anybody else has its words or keys."
          yes="Use it on sites"
          busy={busy}
          onYes={() => use(offer)}
          onLater={() => {
            setPutOff(new Set([...putOff, offer.address]))
            setSuggested(null)
          }}
          onNever={() => {
            turnDown(`who:${offer.address}`)
            setSuggested(null)
          }}
        />
      )}
      {hidden.map((one) => {
        const { title, about } = hiddenYoursTexts(one.label, numbersAt(holders, one.identityAddress))
        return (
          <Question
            key={one.identityAddress}
            title={title}
            question={about}
            yes="Add it"
            busy={busy}
            onYes={() => add(one)}
            onLater={() => drop(one)}
            onNever={() => {
              turnDown(`yours:${one.identityAddress}`)
              drop(one)
            }}
          />
        )
      })}
    </>,
    shell.questionPlace,
  )
}

/**
 * Looks for wallets that the user has added since the unlock, and whose identity websites may already know. Returns the
 * id of the newest one, or null, and a function to change this id.
 */
function useNewWallet({ wallet }: Shell) {
  const [suggested, setSuggested] = useState<string | null>(null)
  const seen = useRef<ReadonlySet<string> | null>(null)
  const ids = wallet.sources.map(({ id }) => id)
  const look = useEffectEvent(() => {
    const added = seen.current && newIdentitySource(wallet, seen.current)
    seen.current = new Set(ids)
    if (added) setSuggested(added)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another list of wallets asks for a look.
  useEffect(look, [ids.join()])
  return [suggested, setSuggested] as const
}

/**
 * Finds Yours identities that the phrases of the user's wallets also make, but that are not wallets here yet. Searches
 * once after each unlock.
 */
function useHiddenYours(dismissed: readonly string[]) {
  const [hidden, setHidden] = useState<readonly Found[]>([])
  const look = useEffectEvent(async (signal: AbortSignal) => {
    const answer = await window.quenrix.wallet.yoursHidden(recentlyCheckedIds())
    if (signal.aborted || !Array.isArray(answer?.found) || !Array.isArray(answer.checked)) return
    rememberChecked(answer.checked)
    setHidden(answer.found.filter(({ identityAddress }) => !dismissed.includes(`yours:${identityAddress}`)))
  })
  useEffect(() => {
    const life = new AbortController()
    // The user did not ask for this search, so a failure is not shown: the next unlock tries again.
    look(life.signal).catch(() => {})
    return () => life.abort()
  }, [])
  return [hidden, setHidden] as const
}

interface QuestionProps {
  title: string
  question: ReactNode
  warning?: string
  yes: string
  busy: boolean
  onYes: () => void
  onLater: () => void
  onNever: () => void
}

function Question({ title, question, warning, yes, busy, onYes, onLater, onNever }: QuestionProps) {
  return (
    <Notice title={title}>
      {question} {warning}
      <div className={styles.buttons}>
        <Button kind="main" disabled={busy} onClick={onYes}>
          {yes}
        </Button>
        <Button disabled={busy} onClick={onLater}>
          Not now
        </Button>
        <Button kind="quiet" disabled={busy} onClick={onNever}>
          Don’t ask again
        </Button>
      </div>
    </Notice>
  )
}
