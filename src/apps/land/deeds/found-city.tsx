import { openApp } from '#common/open-app.ts'
import { Button } from '#ui/controls/button.tsx'
import { useLand, useStore } from '../use-land.ts'

/** Each deed carries a city. The city builder knows of it once the network lists it. */
export function FoundCity({ parcels }: { parcels: readonly string[] }) {
  const { deeds } = useStore(useLand().own)
  return (
    <Button wide disabled={!parcels.some((parcel) => deeds.has(parcel))} onClick={() => openApp('conquest')}>
      Found a city on {parcels.length === 1 ? 'it' : 'one of them'}
    </Button>
  )
}
