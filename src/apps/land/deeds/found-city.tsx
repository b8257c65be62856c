import { openApp } from '#common/open-app.ts'
import { Button } from '#ui/controls/button.tsx'
import { useLand, useStore } from '../use-land.ts'

/**
 * A button that opens the city builder to found a city on one of these plots. It is disabled until the reader lists one
 * of the plots as the user's.
 */
export function FoundCity({ parcels }: { parcels: readonly string[] }) {
  const { own, founding } = useLand()
  const { deeds } = useStore(own)
  const [first] = parcels
  const go = () => {
    // The user has seen the outcome, so don't show it again when they come back.
    founding.endStep()
    founding.dismiss()
    openApp('conquest', parcels.length === 1 ? first : undefined)
  }
  return (
    <Button wide disabled={!parcels.some((parcel) => deeds.has(parcel))} onClick={go}>
      Found a city on {parcels.length === 1 ? 'it' : 'one of them'}
    </Button>
  )
}
