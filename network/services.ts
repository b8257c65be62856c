import type { Service } from './service.ts'
import { arc } from './services/arc.ts'
import { bells } from './services/chains/bells.ts'
import { ethereum, hyperEvm } from './services/chains/evm.ts'
import { hyperliquid } from './services/chains/hyperliquid.ts'
import { saito } from './services/chains/saito.ts'
import { solana, solanaForPrograms } from './services/chains/solana.ts'
import { ethereumTokens, tokenSearch } from './services/chains/token-lists.ts'
import { content, files } from './services/content.ts'
import { dns } from './services/dns.ts'
import { explorer } from './services/explorer.ts'
import { friends } from './services/friends.ts'
import { jungleBus } from './services/jungle-bus.ts'
import { messageBoxes } from './services/message-boxes.ts'
import { ordinals } from './services/ordinals.ts'
import { overlay } from './services/overlay.ts'
import { partnerSites } from './services/partner-sites.ts'
import { prices } from './services/prices.ts'
import { productSite } from './services/product-site.ts'
import { reader } from './services/reader.ts'
import { siblingSites } from './services/sibling-sites.ts'
import { swaps } from './services/swaps.ts'
import { twetch } from './services/twetch.ts'

/** Every service of the local network. A new one is a file in `services/` and a row here. */
export const SERVICES: readonly Service[] = [
  explorer,
  arc,
  jungleBus,
  ordinals,
  content,
  files,
  twetch,
  reader,
  siblingSites,
  solana,
  solanaForPrograms,
  hyperEvm,
  ethereum,
  bells,
  saito,
  hyperliquid,
  tokenSearch,
  ethereumTokens,
  prices,
  productSite,
  partnerSites,
  swaps,
  messageBoxes,
  overlay,
  friends,
  dns,
]
