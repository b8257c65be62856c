import { TIERS } from '#people/rings.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { Face } from './face.tsx'
import { TipButton } from './tip-button.tsx'

const PICTURE = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 8 8"><rect width="8" height="8" fill="#533"/><circle cx="4" cy="4" r="2.5" fill="#fc8"/></svg>')}`

export function People() {
  fakeFacade()
  return (
    <main style={{ padding: 16, display: 'grid', gap: 24 }}>
      <div style={{ display: 'flex', flexWrap: 'wrap', gap: 12 }}>
        <Face pic={null} name="$ann" />
        <Face pic={PICTURE} name="Ann" />
        <Face pic={PICTURE} name="Ann" ring={{ tier: null }} />
        {TIERS.map((tier) => (
          <Face key={tier} pic={PICTURE} name={tier} ring={{ tier }} />
        ))}
      </div>
      <p>
        A post that somebody liked. <TipButton post={'ab'.repeat(32)} />
      </p>
    </main>
  )
}
