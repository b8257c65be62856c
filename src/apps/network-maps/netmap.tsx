import { MapPage } from './map-page.tsx'

/** Where the network's machines are. */
export default () => <MapPage page="netmap" title="Network map" />
