import { useEffect, useState } from 'react'
import type { TorState } from '#common/types/facade-services.ts'
import { Check } from '#ui/controls/check.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import { Block } from '../block.tsx'

/** Sends everything through Tor, on phones that can. */
export function TorModeBlock() {
  const { update } = window.quenrix
  return 'torState' in update && 'torSet' in update ? <TorSwitch /> : null
}

function TorSwitch() {
  const [tor, setTor] = useState<TorState | null>(null)
  const turning = useAction(async (on: boolean) => setTor(await window.quenrix.update.torSet(on)))
  useEffect(() => {
    let heard = false
    const hear = (told: TorState) => {
      heard = true
      setTor(told)
    }
    const stop = window.quenrix.update.onTor(hear)
    window.quenrix.update.torState().then(
      (read) => {
        if (!heard) hear(read)
      },
      () => {},
    )
    return () => {
      heard = true
      stop()
    }
  }, [])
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
