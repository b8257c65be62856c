// Keeps a city on this device and saves it on chain, and tells the player how that went.
import { useRef } from 'react'
import { Failure } from '#common/errors.ts'
import { type CityInPlay, keepCity } from '../../saves/city-in-play.ts'
import { saveCity } from '../../saves/save-city.ts'
import type { ShowToast, ToastAction } from '../told/toast-list.ts'
import { savedText } from './save-line.ts'
import { notKeptText } from './use-leaving.ts'

/** `city` is null if it is somebody else's; then nothing is kept. */
export function useSaving(city: CityInPlay | null, show: ShowToast, redraw: () => void) {
  const hasWarned = useRef(false)

  const save = async () => {
    if (!city) return null
    const saving = saveCity(city)
    redraw()
    const result = await saving
    redraw()
    // Tell the player about a failed save even if nobody asked for it. If the city was played on another device, a
    // dialog says that.
    if (result.why !== null && !city.isOvertaken) show(savedText(result))
    return result
  }

  const saveByHand = async () => {
    const result = await save()
    if (result?.why === null) show(savedText(result), result.txid ? 'ok' : 'info')
  }

  /** With `now`, writing begins at once, in case the page closes. */
  const keep = async (now: boolean) => {
    if (!city) return
    const kept = await keepCity(city, { now })
    if (kept.ok) hasWarned.current = false
    if (kept.ok || hasWarned.current) return
    // Warn only once until the city can be kept again.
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
