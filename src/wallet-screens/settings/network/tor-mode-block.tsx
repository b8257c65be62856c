/*
 * Draws the Tor switch and a line of text for the state that the parent passes in. It keeps no Tor
 * state of its own.
 */
import type { TorState } from '#common/types/facade-services.ts'
import { Check } from '#ui/controls/check.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import { Block } from '../block.tsx'

/** Lets the user send all requests through Tor, if their phone can. */
export function TorModeBlock({ tor, onTor }: { tor: TorState | null; onTor: (state: TorState) => void }) {
  // The parent gets the new state after torSet has resolved, so a failed change leaves the tor
  // state as it was.
  const turning = useAction(async (on: boolean) => onTor(await window.quenrix.update.torSet(on)))
  return (
    <Block title="🧅 Tor mode">
      <Check
        switch
        label="Send everything through Tor"
        hint={torLine(tor)}
        checked={tor?.on === true}
        disabled={tor?.status === 'starting' || turning.busy}
        onChange={turning.run}
      />
      <ErrorLine text={turning.error} />
    </Block>
  )
}

/**
 * Without a state the default line says Off, also while the first reading is under way. A start
 * without progress reads as 0%.
 */
function torLine(tor: TorState | null): string {
  switch (tor?.status) {
    case 'starting':
      return `Connecting to Tor… ${tor.progress ?? 0}%`
    case 'on':
      return 'On: every tab and the wallet itself go through Tor. Slower, and some sites block Tor.'
    case 'failed':
      return `Tor could not start: ${tor.error || 'no reason given'}`
    default:
      return 'Off: everything goes direct, at full speed.'
  }
}
