import type { Desk } from '../desk.ts'
import { DerivedKey } from '../paths/derived-key.tsx'
import { ExtraPaths } from '../paths/extra-paths.tsx'
import { FindAsset } from '../paths/find-asset.tsx'
import { Applications } from './applications.tsx'
import { HowMuchToLoad } from './how-much-to-load.tsx'
import { Network } from './network.tsx'
import { ScanningDepth } from './scanning-depth.tsx'

/** Settings that most people never need. */
export const AdvancedSettings = ({ desk }: { desk: Desk }) => (
  <>
    <HowMuchToLoad desk={desk} />
    <Applications desk={desk} />
    <FindAsset desk={desk} />
    <DerivedKey desk={desk} />
    <ExtraPaths desk={desk} />
    <ScanningDepth desk={desk} />
    <Network desk={desk} />
  </>
)
