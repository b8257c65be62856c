// Claims land that nobody holds. For the land, the player pays at most what the button says; the network's fees come on
// top.
import { useEffect, useEffectEvent, useState } from 'react'
import { cleanErrorText, plainErrorText } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { withoutStop } from '#common/texts/without-stop.ts'
import type { FoundingResult } from '#common/types/facade-assets.ts'
import { parseCoinsCover } from '#games/land/coins-cover.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { countNoun } from '../../words.ts'

/** What one press claims. The land may cost at most `sats` in total. */
export interface Claim {
  ids: readonly string[]
  sats: number
}

export type ClaimRun =
  | { busy: true; said: string; done: number; total: number }
  | { busy: false; failed: boolean; note: string; some: Claim | null }

const areOf = (n: number) => (n === 1 ? 'is' : 'are')

/** Says what became of every plot in a claim. */
export function claimNote({ founded, skipped, waiting, failed, cards }: FoundingResult): string {
  const lost = failed.reduce((sum, { parcels }) => sum + parcels.length, 0)
  const why = withoutStop(plainErrorText(failed[0]?.why ?? ''))
  const drawn = cards?.drawn.length ?? 0
  return [
    founded.length > 0
      ? `${countNoun(founded.length, 'plot')} ${areOf(founded.length)} yours.`
      : waiting.length === 0 && 'No plots were claimed.',
    waiting.length > 0 &&
      `${countNoun(waiting.length, 'plot')} ${areOf(waiting.length)} paid for, but the network has not listed ${waiting.length === 1 ? 'it' : 'them'} yet.`,
    skipped.length > 0 && `${countNoun(skipped.length, 'plot')} had been claimed by someone else first.`,
    lost > 0 && `${countNoun(lost, 'plot')} did not go through (${why}).`,
    drawn > 0 && `${countNoun(drawn, 'deed card')} in your wallet.`,
  ]
    .filter(Boolean)
    .join(' ')
}

/** Claims land. If the screen is still open after a claim, calls `onEnd`, because the land may have changed. */
export function useClaims(onEnd: () => void) {
  const [run, setRun] = useState<ClaimRun | null>(null)
  const isShown = useIsShown()

  const follow = useEffectEvent((said: string, done: number, total: number) =>
    setRun((now) => {
      if (!now?.busy) return now
      return { busy: true, said, done: done || 0, total: total || now.total }
    }),
  )
  useEffect(
    () =>
      window.quenrix.onProgress((progress) => {
        if (progress.phase === 'land') follow(progress.said, progress.done, progress.total)
      }),
    [],
  )

  const pay = async ({ ids, sats }: Claim) => {
    if (ids.length === 0 || run?.busy) return
    setRun({ busy: true, said: 'Starting', done: 0, total: ids.length })
    let end: ClaimRun
    try {
      const result = await window.quenrix.wallet.foundParcels([...ids], { cards: true, most: sats })
      const failed = result.founded.length + result.waiting.length === 0
      end = { busy: false, failed, note: claimNote(result), some: null }
    } catch (error) {
      const note = plainErrorText(cleanErrorText(error)) || 'That did not work.'
      end = { busy: false, failed: true, note, some: parseCoinsCover(note, ids) }
    }
    // If the player has left this screen, tell them anyway. Otherwise, they might claim the same plots again.
    if (!isShown()) return announce('quenrix:told', { tone: end.failed ? 'bad' : 'good', text: end.note })
    setRun(end)
    onEnd()
  }

  return { run, pay, dismiss: () => setRun(null) }
}
