import { MapPage } from './map-page.tsx'

/** The whole network as a sky to fly through. */
export default ({ place }: { place: string | null }) => <MapPage page="sumaris" title="Sumaris" place={place} />
