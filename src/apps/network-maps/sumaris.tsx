import type { At } from '#common/open-app.ts'
import { MapPage } from './map-page.tsx'

/** The whole network as a sky to fly through. */
export default ({ at }: { at: At | null }) => <MapPage page="sumaris" title="Sumaris" at={at} />
