// The home pages of some apps. On each, the app says in its own voice what it is.

interface AppPageInfo {
  /** The app that the page describes and opens. */
  id: string
  /**
   * Heading of the page and part of its button's label. It need not resemble the id: the page of
   * snivvit is headed Brakewood.
   */
  name: string
  /** A hand-made home page of the early web, a portal, or plain text. */
  era: 'geocities' | 'portal' | 'plain'
  tagline: string
  /**
   * One paragraph per entry. AppPage uses the text itself as the React key, so no two paragraphs
   * of a page may be the same.
   */
  blurb: readonly string[]
  /**
   * Bullet points, also keyed by their own text, so they must differ within a page.
   */
  features: readonly string[]
  /** Small print. */
  fine?: string
}

/**
 * The order has no effect, as pages are looked up by id. Ids must be unique: of two entries with
 * the same id, only the later would end up in APP_PAGES. AppPage also uses the era as a key into
 * its style sheet, so a new era needs a class of that name there, besides its place in the type.
 */
const PAGES: readonly AppPageInfo[] = [
  {
    id: 'hexrel',
    name: 'Hexrel',
    era: 'geocities',
    tagline: 'The imageboard, on chain.',
    blurb: [
      'Write, and the thread goes up. The pictures are inscriptions, and they belong to whoever posted them. Post without a name and the house writes it down for you: no key stands behind it, not even ours to find.',
      'Every board is a coin. Whoever holds it keeps the board in order, and may sell it on.',
    ],
    features: ['Catalog and index', 'Flags and poster IDs', 'Greentext and >>quotes', 'Buy a board for 1 BSV'],
  },
  {
    id: 'snivvit',
    name: 'Brakewood',
    era: 'portal',
    tagline: 'Boards, threads, votes.',
    blurb: [
      'Post to a board, vote on what others post, and argue in a tree of comments for as long as it grows. A vote is a record like any other: nobody weighs it in secret.',
    ],
    features: ['Hot, new and top', 'Comment trees', 'Every board on the network'],
  },
  {
    id: 'ploove',
    name: 'Tazzlevid',
    era: 'portal',
    tagline: 'Video, inscribed. Whatever falls in is written on the horizon.',
    blurb: [
      'What you upload becomes an ordinal of 1 sat in your own wallet. You pay for the inscription, the house pays for the post.',
      'Sell it, send it, or keep it. Nobody can take it down.',
    ],
    features: ['Inscribed in your wallet', 'Comments on chain', 'No size limit but your balance'],
  },
  {
    id: 'market',
    name: 'The Market',
    era: 'plain',
    tagline: 'Goods, files, ordinals.',
    blurb: [
      "One transaction carries the seller's share, the network's fee and the order that you signed. The order is the payment, and the payment is the order: there is no second book that could say otherwise.",
    ],
    features: ['Things that ship', 'Digital files', 'Ordinals from your wallet'],
  },
  {
    id: 'dravo',
    name: 'Dravo',
    era: 'plain',
    tagline: 'The encyclopaedia, and every version of it.',
    blurb: [
      'Anyone writes a page. Every edit is a new version, written from the one before it. Edit an older version, and the page forks like a chain.',
      'A page that nobody has written yet exists as soon as somebody links to it.',
    ],
    features: ['Sections and links', 'Every version, kept', 'The fork graph'],
  },
  {
    id: 'library',
    name: 'The Library',
    era: 'geocities',
    tagline: 'What you hold, not what you saved.',
    blurb: [
      'Pictures here are inscriptions with tags. Claim one, and an edition of it is yours. Inscribe your own, for everybody or just for you. You hold a picture or you do not: there is no saving.',
    ],
    features: ['Claim what others made', 'Inscribe your own', 'Private is unlisted, not secret'],
  },
  {
    id: 'quarfe',
    name: 'Quarfe',
    era: 'plain',
    tagline: 'Search the whole network.',
    blurb: ['Names, pictures, pages, posts and applications stand in one index, because they all stand on one chain.'],
    features: ['Search by tag', 'Open a .vyk', 'Claim a picture where you find it'],
  },
]

/**
 * The type promises a page for any string, but an unknown id gives undefined. Callers therefore
 * ask hasAppPage before they use an entry.
 */
export const APP_PAGES: Readonly<Record<string, AppPageInfo>> = Object.fromEntries(PAGES.map((page) => [page.id, page]))

/**
 * Counts own keys only. A plain lookup would also find what objects inherit, so an id such as
 * "constructor" would pass for a page.
 */
export const hasAppPage = (id: string): boolean => Object.hasOwn(APP_PAGES, id)
