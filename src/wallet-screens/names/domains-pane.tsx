import { type FormEvent, useEffect, useEffectEvent, useState } from 'react'
import { isName } from '#common/addresses/chain-name.ts'
import { later } from '#common/clock.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Details } from '#ui/lists/details.tsx'
import { usePriceText } from '#ui/money/price.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import type { PaneProps } from './handle-pane.tsx'
import {
  type NamePrice,
  type OwnedName,
  priceDue,
  readNamePrice,
  readOwnedNames,
  yearlyPriceText,
} from './name-reads.ts'
import styles from './names.module.css'
import { OwnedNameCard } from './owned-name-card.tsx'

const TYPING_MS = 300

export function DomainsPane({ address, version, work }: PaneProps) {
  const names = useRead(address, readOwnedNames, { version })
  return (
    <div className={styles.pane}>
      <h2>.vyk domains</h2>
      <Details>
        <p>
          A name is an ordinal: hold the satoshi, own the name. Point it at a host and the wallet-browser resolves it
          without DNS. Transfer it by sending it.
        </p>
      </Details>
      <RegisterCard address={address} version={version} work={work} own={names.data} onTaken={names.again} />
      <h3>Yours</h3>
      <ReadView read={names} empty="No names yet.">
        {(list) => list.map((owned) => <OwnedNameCard key={owned.name} address={address} owned={owned} work={work} />)}
      </ReadView>
    </div>
  )
}

interface RegisterCardProps extends PaneProps {
  own: readonly OwnedName[] | undefined
  /** Called if the name is taken. Reads the user's own names again: perhaps the user has just bought this one. */
  onTaken: () => void
}

function RegisterCard({ address, version, work, own = [], onTaken }: RegisterCardProps) {
  const [typed, setTyped] = useState('')
  const name = withEnding(typed)
  const [target, setTarget] = useState('')
  const [asking, setAsking] = useState(false)
  /** The name whose registration got an error or no answer. */
  const [failed, setFailed] = useState<string | null>(null)
  const priceText = usePriceText()
  const settled = useSettled(name)
  const question = isName(settled) ? { name: settled, address } : null
  const readPrice = async (wanted: { name: string; address: string }, signal: AbortSignal) => {
    const answer = await readNamePrice(wanted.name, wanted.address, signal)
    if (answer.taken) onTaken()
    return answer
  }
  const read = useRead(question, readPrice, { version })
  const { data: price, error } = read
  const known = name === settled ? price : undefined

  const register = (price: NamePrice) => {
    setAsking(false)
    void work.run('register', async () => {
      // If this fails, read the price again: it may have changed.
      await window.quenrix.wallet.registerName(name, target, priceDue(price)).catch((failure) => {
        read.again()
        setFailed(name)
        throw failure
      })
      // Only clear what the user has not changed in the meantime.
      setTyped((now) => (withEnding(now) === name ? '' : now))
      setTarget((now) => (now === target ? '' : now))
      return `${name} registered. It appears here once it indexes`
    })
  }
  const submit = (event: FormEvent) => {
    event.preventDefault()
    if (known && !known.taken && work.running === null) setAsking(true)
  }
  const isOwn = known?.taken === true && own.some((owned) => owned.name === name)
  const forgetFailure = useEffectEvent(() => work.clear())
  useEffect(() => {
    // The registration went through after all.
    if (isOwn && failed === name) forgetFailure()
  }, [isOwn, failed, name])
  const why = known?.taken ? !isOwn && `${name} is taken` : name === settled && error
  const form = settled && !question && 'Letters, digits and hyphens, and an ending: tea-house.vyk'
  const label =
    !known || known.taken ? 'Register' : `Register for ${priceDue(known) === 0 ? 'free' : priceText(known.sats)}`
  return (
    <form className={styles.card} onSubmit={submit}>
      <h3>Register</h3>
      <Field
        label="Name"
        mono
        placeholder="yoursite.vyk"
        value={typed}
        onChange={(value) => setTyped(value.toLowerCase().trim())}
        {...(why && { error: why })}
        hint={known ? <span className={styles.good}>{`${name} is ${isOwn ? 'yours' : 'free'}`}</span> : form}
      />
      <Field
        label="Where it points"
        mono
        placeholder="a hostname or URL"
        value={target}
        onChange={(value) => setTarget(value.trim())}
      />
      <Button
        type="submit"
        kind="main"
        busy={work.running === 'register'}
        disabled={work.running !== 'register' && (work.running !== null || !known || known.taken)}
      >
        {label}
      </Button>
      {asking && known && (
        <Ask
          question={`Register ${name}?`}
          yes="Register"
          onYes={() => register(known)}
          onClose={() => setAsking(false)}
          line={<p>{yearlyPriceText(known, priceText)}. The claim and its fee go in one transaction.</p>}
        />
      )}
    </form>
  )
}

/** Adds the ending if there is none: "tea-house" → "tea-house.vyk". */
const withEnding = (typed: string): string => (typed && !typed.includes('.') ? `${typed}.vyk` : typed)

/** Returns a typed text once it has not changed for a moment. */
function useSettled(text: string): string {
  const [settled, setSettled] = useState(text)
  useEffect(() => later(TYPING_MS, () => setSettled(text)), [text])
  return settled
}
