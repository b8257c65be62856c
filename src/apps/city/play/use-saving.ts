// Keeping a city on this device and saving it on chain, with what the player is told of it.
import { useRef } from 'react'
import { Failure } from '#common/errors.ts'
import { type CityInPlay, keepCity } from '../saves/city-in-play.ts'
import { saveCity } from '../saves/save-city.ts'
import { savedText } from './save-line.ts'
import type { ShowToast, ToastAction } from './told/toast-list.ts'
import { notKeptText } from './use-leaving.ts'

/** `city`: null for somebody else's, of which nothing is kept. */
export function useSaving(city: CityInPlay | null, show: ShowToast, redraw: () => void) {
  const hasWarned = useRef(false)

  const save = async () => {
    if (!city) return null
    const saving = saveCity(city)
    redraw()
    const result = await saving
    redraw()
    // Also of a save that nobody asked for: what cannot be saved must not go on unsaid. A city that went on elsewhere says so itself.
    if (result.why !== null && !city.isOvertaken) show(savedText(result))
    return result
  }

  const saveByHand = async () => {
    const result = await save()
    if (result?.why === null) show(savedText(result), result.txid ? 'ok' : 'info')
  }

  /** `now`: the page may be closing. */
  const keep = async (now: boolean) => {
    if (!city) return
    const kept = await keepCity(city, { now })
    if (kept.ok) hasWarned.current = false
    if (kept.ok || hasWarned.current) return
    // Once, until it works again.
    hasWarned.current = true
    const offer: ToastAction = {
      label: 'Save on chain',
      busy: 'Saving…',
      failed: 'Not saved on chain',
      icon: 'chain',
      run: async () => {
        const result = await save()
        if (result && result.why !== null) throw new Failure('busy', result.why)
      },
    }
    show(notKeptText(city.sim.name, kept.why), 'no', offer)
  }
  return { save, saveByHand, keep }
}
