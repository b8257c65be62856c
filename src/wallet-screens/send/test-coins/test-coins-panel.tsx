import { useState } from 'react'
import { testTxUrl } from '#common/addresses/explorer-pages.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { agoText } from '#common/texts/ages.ts'
import { formatBsv } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import { readTestAmount } from '#common/texts/test-amount.ts'
import type { PublicSource, WalletState } from '#common/types/wallet.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field, Select } from '#ui/controls/field.tsx'
import { Notice } from '#ui/notice.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { isTestAddress } from '../recipient.ts'
import styles from '../send.module.css'
import { sourcesWithTestCoins } from './test-coins.ts'

interface TestCoinsPanelProps {
  sources: readonly PublicSource[]
  onState?: (state: WalletState) => void
  /** The address that gets the coins. If it is not set, the panel asks for one. */
  to?: string
  /** Shows the panel even if no wallet holds test coins. */
  always?: boolean
}

interface Result {
  ok: boolean
  text: string
  txid?: string
}

/** Shows the wallets' coins on BSV's test network. They are worth nothing, but can be sent. */
export function TestCoinsPanel({ sources, onState, to, always = false }: TestCoinsPanelProps) {
  const holders = sourcesWithTestCoins(sources)
  const [chosen, setChosen] = useState('')
  const [typedTo, setTypedTo] = useState('')
  const [amount, setAmount] = useState('')
  const [working, setWorking] = useState<'check' | 'send' | null>(null)
  const [result, setResult] = useState<Result | null>(null)

  if (holders.length === 0 && !always) return null
  const from = holders.find(({ id }) => id === chosen) ?? holders[0]
  const destination = (to ?? typedTo).trim()
  const total = holders.reduce((sum, { testnet }) => sum + (testnet?.satoshis ?? 0), 0)
  const checkedAt = Math.max(0, ...sources.map(({ testnet }) => testnet?.checkedAt ?? 0))

  const work = async (what: 'check' | 'send', task: () => Promise<Result | null>) => {
    setWorking(what)
    setResult(null)
    try {
      setResult(await task())
    } catch (failure) {
      setResult({ ok: false, text: messageOf(failure) })
    }
    setWorking(null)
  }

  const check = () =>
    work('check', async () => {
      const state = await window.quenrix.wallet.findTestCoins()
      onState?.(state)
      return sourcesWithTestCoins(state.sources).length > 0
        ? null
        : { ok: true, text: 'No test BSV in any of your wallets.' }
    })

  const send = (source: PublicSource) =>
    work('send', async () => {
      const satoshis = readTestAmount(amount)
      if (!isTestAddress(destination)) {
        throw new Failure('invalid', 'That is not an address on the test network (one starting with m or n).')
      }
      const { sent, fee, txid, state } = await window.quenrix.wallet.sendTestCoins(source.id, destination, satoshis)
      onState?.(state)
      setAmount('')
      setTypedTo('')
      return {
        ok: true,
        text: `Sent ${groupDigits(sent)} test sats from ${source.label} (test network fee ${groupDigits(fee)}).`,
        txid,
      }
    })

  return (
    <section aria-label="Test BSV" className={styles.test}>
      <header>
        <b>Test BSV</b>
        <span>{total > 0 ? `${groupDigits(total)} test sats` : 'none'}</span>
        {total > 0 && <span className="quiet">{formatBsv(total)} tBSV</span>}
        <Button kind="quiet" busy={working === 'check'} disabled={working === 'send'} onClick={check}>
          {working === 'check' ? 'Checking…' : 'Check again'}
        </Button>
      </header>
      <p className="quiet">
        Coins on BSV's test network, for trying things out. They are worth nothing, never count in your balance and
        never pay for anything real.{checkedAt > 0 && ` Looked for ${agoText(checkedAt)}.`}
      </p>
      {from && (
        <>
          {holders.length > 1 ? (
            <Select
              label="Send from"
              hideLabel
              options={holders.map(
                ({ id, label, testnet }) => [id, `${label} · ${groupDigits(testnet?.satoshis ?? 0)}`] as const,
              )}
              value={from.id}
              onChange={setChosen}
            />
          ) : (
            <p>From {from.label}</p>
          )}
          {to === undefined && (
            <Field
              label="To a test network address"
              hideLabel
              mono
              placeholder="To a test address (m… or n…)"
              value={typedTo}
              onChange={setTypedTo}
            />
          )}
          <Field
            label="Test sats, or all"
            hideLabel
            inputMode="numeric"
            placeholder="all"
            value={amount}
            onChange={setAmount}
          />
          <Button
            kind="main"
            wide
            busy={working === 'send'}
            disabled={working === 'check' || !destination}
            onClick={() => send(from)}
          >
            {working === 'send' ? 'Sending…' : 'Send test BSV'}
          </Button>
        </>
      )}
      {result && (
        <Notice tone={result.ok ? 'good' : 'bad'}>
          {result.text} {result.txid && <TestTxLink txid={result.txid} />}
        </Notice>
      )}
    </section>
  )
}

const TestTxLink = ({ txid }: { txid: string }) => (
  <button type="button" className={styles.link} onClick={() => openExternalUrl(testTxUrl(txid))}>
    {shortMiddle(txid, 10, 6)} ↗
  </button>
)
