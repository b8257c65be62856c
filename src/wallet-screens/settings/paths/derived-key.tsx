/*
 * Asks the wallet to derive and remember one key, from a level, a protocol name, a key ID and a
 * counterparty. The task runs through the desk's perform, so it shares the busy state with the
 * other settings. The answer carries a new wallet state, which goes up through onState, and tells
 * which result text to show.
 */
import { useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Field, Select } from '#ui/controls/field.tsx'
import { Notice } from '#ui/notice.tsx'
import { ensureRead } from '../../home/resync.ts'
import { Block } from '../block.tsx'
import type { Desk } from '../desk.ts'
import styles from '../settings.module.css'

/**
 * The values are text because they serve as select options. derive turns the chosen one back into
 * a number.
 */
const LEVELS = [
  ['0', 'Level 0'],
  ['1', 'Level 1'],
  ['2', 'Level 2'],
] as const

/** Lets the user add a key that an app asked for in an old version. Newer versions remember such keys by themselves. */
export function DerivedKey({ desk: { busy, running, perform, onState } }: { desk: Desk }) {
  const [level, setLevel] = useState<'0' | '1' | '2'>('2')
  const [protocol, setProtocol] = useState('')
  const [keyId, setKeyId] = useState('1')
  const [counterparty, setCounterparty] = useState('self')
  const [result, setResult] = useState<string | null>(null)

  const derive = () => {
    // Clears the earlier result first, so that it is not taken for the answer to the new request.
    setResult(null)
    return perform('derive', async () => {
      const { added, address, state } = await window.quenrix.wallet.rememberDerivedKey(
        [Number(level) as 0 | 1 | 2, protocol.trim()],
        keyId,
        counterparty.trim(),
      )
      onState(state)
      // Works on the state from the answer, since the state held by the desk is from before the
      // key was added.
      ensureRead(state)
      setResult(resultText(added, address))
      // No text for the desk to show, since the result appears in this block.
      return undefined
    })
  }
  return (
    <Block
      title="A key an application derived"
      hint={
        <>
          Applications ask Quenrix for keys derived from your identity and may send assets to them. Every key handed out
          from now on is remembered automatically. For something sent to a key an app asked for <em>before</em> this
          version, enter the app's protocol and key ID (the app or its developer can tell you) and Quenrix will derive
          it, watch it, and rescan.
        </>
      }
    >
      <div className={styles.pairs}>
        <Select label="Security level" options={LEVELS} value={level} onChange={setLevel} />
        <Field label="Protocol name" placeholder="e.g. ordinals" value={protocol} onChange={setProtocol} />
        <Field label="Key ID" placeholder="e.g. 1" value={keyId} onChange={setKeyId} />
        <Field
          label="Counterparty"
          placeholder="self, anyone, or a public key"
          value={counterparty}
          onChange={setCounterparty}
        />
      </div>
      <Button
        busy={running === 'derive'}
        disabled={running !== 'derive' && (busy || !protocol.trim() || !counterparty.trim())}
        onClick={derive}
      >
        Derive, watch and rescan
      </Button>
      {result && <Notice>{result}</Notice>}
    </Block>
  )
}

/**
 * The order of the checks matters, because a new key has an address too. If added is false, an
 * address means that the key was known already, and null means that none could be derived.
 */
function resultText(added: boolean, address: string | null): string {
  if (added) return `Added ${address} and rescanned. Check the Assets tab.`
  if (address) return `Already watching ${address} and rescanned. Check the Assets tab.`
  return 'Could not derive that key. Is there a Quenrix identity wallet?'
}
