import { useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { Button } from '#ui/controls/button.tsx'
import { Options } from '#ui/controls/options.tsx'
import { ensureRead } from '../../home/resync.ts'
import { Block } from '../block.tsx'
import type { Desk } from '../desk.ts'
import styles from '../settings.module.css'

/** `id` is the setting's value; 0 means all there are. */
const ASSET_LIMIT_CHOICES = [
  { id: '5000', title: '5,000 per address', note: 'Fast. Fine for most wallets.' },
  { id: '25000', title: '25,000 per address', note: 'Slower first load, covers large collections.' },
  { id: '100000', title: '100,000 per address', note: 'For serious ordinal holdings.' },
  { id: '0', title: 'Everything, no limit', note: 'Loads until the indexer runs out. Can take a while.' },
]

/** Lets the user choose how many assets are read for each address. */
export function HowMuchToLoad({ desk }: { desk: Desk }) {
  const { state, settings, busy, saving, running, save, perform, refresh } = desk
  const saved = String(settings.maxAssetsPerAddress ?? 5_000)
  const [limit, setLimit] = useState(saved)

  const held = (state.ordinalsTotal ?? state.ordinals.length) + state.unknown.length
  const cut = state.balances.filter(({ hasMore }) => hasMore).length
  const reload = () =>
    perform('reload', async () => {
      await refresh()
      ensureRead(await window.quenrix.wallet.state())
      return undefined
    })
  const isReloading = running === 'reload'
  return (
    <Block
      title="How much to load"
      hint={`Quenrix currently holds ${groupDigits(held)} ${held === 1 ? 'asset' : 'assets'}. ${cutText(cut)}`}
    >
      <Options label="Assets to load" options={ASSET_LIMIT_CHOICES} value={limit} onChange={setLimit} />
      <div className={styles.row}>
        <Button
          kind="main"
          busy={isReloading}
          disabled={!isReloading && (busy || saving || limit === saved)}
          onClick={async () => {
            if (await save({ maxAssetsPerAddress: Number(limit) })) await reload()
          }}
        >
          {isReloading ? 'Loading…' : 'Save and reload assets'}
        </Button>
        <Button disabled={busy} onClick={reload}>
          Reload now
        </Button>
      </div>
    </Block>
  )
}

function cutText(wallets: number): string {
  if (wallets === 0) return 'Everything within the limit has been loaded.'
  return wallets === 1 ? '1 wallet has more than were loaded.' : `${wallets} wallets have more than were loaded.`
}
