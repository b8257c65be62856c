// The addresses of all services. Don't copy them to constants: in the local network, the app replaces them when it
// starts.

/** A build setting, for example VITE_READER=https://… npm run build. Slashes at the end of an address are left out. */
function setting(name: string, otherwise: string): string {
  const value: unknown = import.meta.env?.[`VITE_${name}`]
  return typeof value === 'string' && value !== '' ? value.replace(/\/+(?= |$)/g, '') : otherwise
}

const list = (name: string, otherwise: string): string[] => setting(name, otherwise).split(' ').filter(Boolean)

export const hosts = {
  // The maker's own services have no real address by default, because the wallet trusts them with money. Set them for
  // the build.
  reader: setting('READER', 'https://reader.invalid'),
  fallbackReader: setting('FALLBACK_READER', 'https://social.invalid'),
  /** Ends in a slash. */
  productSite: `${setting('PRODUCT_SITE', 'https://wallet.invalid')}/`,
  chatSite: setting('CHAT_SITE', 'https://chat.invalid'),
  /** The service for notes and caches, and the town game. Users sign in to both with a web account. */
  notesSite: setting('NOTES_SITE', 'https://notes.invalid'),
  townGame: setting('TOWN_GAME', 'https://town.invalid'),
  /** The network's timeline. */
  socialSite: setting('SOCIAL_SITE', 'https://timeline.invalid'),
  glimwicks: setting('GLIMWICKS', 'https://glimwicks.invalid'),
  partnerPictures: setting('PARTNER_PICTURES', 'https://pictures.invalid'),
  partnerPets: setting('PARTNER_PETS', 'https://pets.invalid'),
  partnerShop: setting('PARTNER_SHOP', 'https://shop.invalid'),
  partnerLab: setting('PARTNER_LAB', 'https://lab.invalid'),
  partnerData: setting('PARTNER_DATA', 'https://data.invalid'),
  /**
   * The network's own apps on chain, each as "name=<outpoint>". With ":<publisher's key>" after it, that publisher can
   * replace the app, but only once the site at the outpoint is gone. The names are varnok (the chat), market, dravo,
   * dwelm, hexrel, brakewood, zez, moskel and pravel.
   */
  chainApps: list('CHAIN_APPS', ''),
  /**
   * Hosts whose pages may spend up to a limit without asking the user, by name ("shop.example"). The limit starts again
   * at every unlock.
   */
  own: list('OWN_HOSTS', ''),
  /**
   * Domains at which the reader knows people by name (name@domain). `isPaymail` treats only the first three as the
   * app's own.
   */
  mailDomains: list('MAIL_DOMAINS', 'wallet.invalid'),
  /** The message box at which the wallet looks for mail and payments. */
  mail: setting('MAIL_HOST', 'https://message-box-us-1.bsvb.tech'),
  /** Other message boxes at which the wallet looks for payments. */
  peerPay: list('PEER_PAY_HOSTS', 'https://messagebox.babbage.systems'),
  /** Hosts that know people's message boxes. If none is set, the BSV library finds such hosts itself. */
  overlay: list('OVERLAY_HOSTS', ''),
  swapPartner: setting('SWAP_PARTNER', 'https://swaps.invalid'),
  /**
   * The public keys of seats #1 and #2, who open the casino's pot together. Without both keys, the casino sells no
   * chips.
   */
  potSeatKeys: list('POT_SEAT_KEYS', ''),

  explorer: setting('EXPLORER', 'https://api.whatsonchain.com'),
  /** The explorer's pages for people: /tx/<txid>, /address/<address>. */
  explorerPages: setting('EXPLORER_PAGES', 'https://whatsonchain.com'),
  testExplorerPages: setting('TEST_EXPLORER_PAGES', 'https://test.whatsonchain.com'),
  /** How many requests a second the explorer allows without an API key. */
  explorerRate: 2.5,
  /** How many requests a second the explorer allows with an API key. */
  explorerRateWithKey: 10,
  /** The 1Sat market's web pages: /outpoint/<outpoint>/inscription. */
  ordinalPages: setting('ORDINAL_PAGES', 'https://1sat.market'),
  jungleBus: setting('JUNGLEBUS', 'https://junglebus.gorillapool.io'),
  arc: setting('ARC', 'https://arc.gorillapool.io'),
  policyArc: setting('POLICY_ARC', 'https://arc.taal.com'),
  /** The path ends in /api. */
  ordinals: setting('ORDINALS', 'https://ordinals.gorillapool.io/api'),
  content: list('CONTENT_HOSTS', 'https://ordfs.network https://ordinals.gorillapool.io'),
  /**
   * Hosts that serve files by txid. For a file of the B protocol, the app asks the first one, after the hosts in
   * `content`.
   */
  files: list('FILE_HOSTS', 'https://bico.media https://bitcoinfiles.org https://bitfs.network'),
  twetch: setting('TWETCH', 'https://twetch.invalid'),
  twetchMedia: setting('TWETCH_MEDIA', 'https://twetch-media.invalid'),
  twetchSite: setting('TWETCH_SITE', 'https://twetch-site.invalid'),

  /** Answers DNS questions over https, as JSON. */
  dns: setting('DNS', 'https://dns.google'),

  solana: list('SOLANA', 'https://solana-rpc.publicnode.com https://api.mainnet-beta.solana.com'),
  hyperEvm: list('HYPEREVM', 'https://rpc.hyperliquid.xyz/evm https://hyperliquid.drpc.org https://rpc.hypurrscan.io'),
  ethereum: list('ETHEREUM', 'https://ethereum-rpc.publicnode.com https://eth.drpc.org https://eth.llamarpc.com'),
  /** An explorer with the electrs API; the path ends in /api/electrs. */
  bells: setting('BELLS', 'https://bells.invalid/api/electrs'),
  saito: setting('SAITO', 'https://saito.io'),
  saitoSocket: setting('SAITO_SOCKET', 'wss://saito.io/wsopen'),
  hyperliquid: setting('HYPERLIQUID', 'https://api.hyperliquid.xyz'),
  /** A service that knows the names and prices of Solana's tokens, and lists the tokens at an address. */
  tokenSearch: setting('TOKEN_SEARCH', 'https://api.jup.ag'),
  /** How many milliseconds the service above wants between two requests without a key. */
  tokenSearchGap: 2_000,
  ethereumTokens: setting('ETHEREUM_TOKENS', 'https://eth.blockscout.com'),
  prices: setting('PRICES', 'https://api.coingecko.com'),
  // The web pages of explorers for other chains.
  solanaPages: setting('SOLANA_PAGES', 'https://solscan.io'),
  hyperEvmPages: setting('HYPEREVM_PAGES', 'https://hyperevmscan.io'),
  ethereumPages: setting('ETHEREUM_PAGES', 'https://etherscan.io'),
  bellsPages: setting('BELLS_PAGES', 'https://nintondo.io'),
  hyperliquidPages: setting('HYPERLIQUID_PAGES', 'https://app.hyperliquid.xyz/explorer'),

  /** By host, the address that answers in its place. Only the local network sets any, for hosts that users type. */
  played: {} as Record<string, string>,
}

export type Hosts = typeof hosts

/** Points the app at other services; those left out stay as they are. A build for users never calls this. */
export function setHosts(other: Partial<Hosts>): void {
  Object.assign(hosts, other)
}
