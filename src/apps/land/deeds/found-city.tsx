import { openApp } from '#common/open-app.ts'
import { Button } from '#ui/controls/button.tsx'
import { useLand, useStore } from '../use-land.ts'

/** Each deed carries a city. The city builder knows of it once the network lists it. */
export function FoundCity({ parcels }: { parcels: readonly string[] }) {
  const { own, founding } = useLand()
  const { deeds } = useStore(own)
  const [first] = parcels
  const go = () => {
    // Whoever comes back has seen what is told of them.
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
