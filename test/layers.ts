// Who may import whom. A room imports itself and what its row names: a whole room ('common'), a folder or a file of it
// ('chain/scripts'). A new room begins with its row here. Tests, stages and their helpers (`*.testing.ts`) may import
// whatever they like; nothing else may import them.

/** Functions of `chain` and `chains` that hold no key: what screens and apps may call. */
const KEYLESS = [
  'chain/content/body.ts',
  'chain/content/collections.ts',
  'chain/keys/address.ts',
  'chain/markets/launch/ladder.ts',
  'chain/pools/quotes.ts',
  'chain/pools/shares.ts',
  'chain/scripts',
  'chain/seals/playlists.ts',
  'chain/tokens',
  'chain/ballots',
  'chain/payments/known-payees.ts',
  'chain/payments/network-split.ts',
  'chain/tx/locks.ts',
  'chain/tx/raw-transaction.ts',
  'chain/tx/read.ts',
  'chains/catalogue',
  'chains/swap',
] as const

const PAGE = ['common', 'reader', 'people', ...KEYLESS] as const

export const LAYERS: Readonly<Record<string, readonly string[]>> = {
  common: [],
  phone: ['common'],
  reader: ['common'],
  chain: ['common', 'phone', 'reader'],
  people: ['common', 'phone', 'reader', 'chain'],
  chains: ['common', 'phone', 'reader', 'chain'],
  engine: ['common', 'phone', 'reader', 'chain', 'chains'],
  facade: ['common', 'phone', 'reader', 'chain', 'people', 'chains', 'engine'],
  // Screens reach the wallet through window.quenrix. The exceptions show web pages, and know the browser.
  ui: [...PAGE, 'facade/browser/browser.ts', 'phone/may-be-cleared.ts', 'phone/open-tab.ts'],
  pieces: [...PAGE, 'ui'],
  games: [...PAGE, 'ui'],
  'wallet-screens': [...PAGE, 'ui', 'pieces'],
  apps: [...PAGE, 'ui', 'pieces', 'games'],
  desktop: [...PAGE, 'ui', 'pieces', 'games', 'apps/app.ts', 'apps/apps.ts', 'facade/browser/browser.ts'],
  shell: [
    ...PAGE,
    'ui',
    'pieces',
    'wallet-screens',
    'desktop',
    'apps/app.ts',
    'apps/apps.ts',
    'facade/browser/browser.ts',
  ],
  boot: ['common', 'phone', 'facade', 'ui', 'shell'],
  // Separate pages outside the app, which know no wallet.
  pages: ['common'],
}

/**
 * Files that may import more than their room: the table of apps names each app, and some wallet screens are apps, too.
 */
const EXCEPTIONS: Readonly<Record<string, readonly string[]>> = {
  'apps/apps.ts': ['apps', 'wallet-screens', 'desktop/personalize'],
}

/**
 * Folders and files whose results are the same on every device. They import only themselves and what their row names,
 * and no package. Neither they nor anything that they import may use a clock, chance or a sine.
 */
const CORES: Readonly<Record<string, readonly string[]>> = {
  'games/draws': ['common/seeded.ts', 'games/arms'],
  'apps/maze/layout': ['common/seeded.ts', 'games/draws'],
  'apps/halls/layout.ts': ['common/seeded.ts'],
  'apps/city/army': ['common', 'apps/city/sim'],
  'apps/city/sim': ['common'],
  'apps/casino/rules': ['common'],
}

/** Files that nobody outside their folder imports. */
const OWN = ['engine/holdings/write.ts']

/** Whether `file` may import `target`; both are paths below src/, such as "ui/icon.tsx". */
export function mayImport(file: string, target: string): boolean {
  const within = (place: string) => isWithin(target, place)
  if (FOR_TESTS.test(target)) return false
  if (OWN.includes(target)) return isWithin(file, target.slice(0, target.lastIndexOf('/')))
  const core = coreOf(file)
  if (core) return [core, ...(CORES[core] ?? [])].some(within)
  const room = roomOf(file)
  if (EXCEPTIONS[file]?.some(within)) return true
  // An app is a room of its own; two apps meet through window events.
  if (room === 'apps' && roomOf(target) === 'apps') return appOf(file) === appOf(target) || target === 'apps/app.ts'
  return room === roomOf(target) || (LAYERS[room] ?? []).some(within)
}

/** What only tests load. */
export const FOR_TESTS = /\.(test|stage|testing)\.tsx?$/

const isWithin = (path: string, place: string) => path === place || path.startsWith(`${place}/`)
export const coreOf = (file: string) => Object.keys(CORES).find((core) => isWithin(file, core))
const roomOf = (path: string) => path.split('/')[0] ?? ''
const appOf = (path: string) => path.split('/')[1] ?? ''
