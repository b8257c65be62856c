import { MapPage } from './map-page.tsx'

/** A globe that shows where wallets are open, nodes run and machines mine. */
export default () => <MapPage page="netmap" title="Network map" />
