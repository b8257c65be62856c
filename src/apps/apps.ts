// The table of apps. Never move a row: the order on people's homes depends on it. README.md says how to add a row. Apps
// that can't be opened yet have a row, too, but are not shown (`isThere`).

import { hosts } from '#common/hosts.ts'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import { type App, type Desk, screen, walletScreen } from './app.ts'

/** For the Ravid, which can show the maze inside its own window. */
const Maze = lazyScreen(() => import('./maze/maze.tsx'))

export const APPS: readonly App[] = [
  {
    id: 'directory',
    name: 'Browser',
    glyph: '🌐',
    note: 'browse the web, and sites on chain',
    words: 'internet, website, homepage',
    group: 'app',
    window: 'browser',
  },
  {
    id: 'mail',
    name: 'Mail',
    glyph: '✉️',
    note: 'signed letters to people by name',
    words: 'email, message, write to',
    group: 'app',
    screen: screen(
      () => import('./mail/mail.tsx'),
      ({ at }) => ({ at }),
    ),
    whileOpen: () => import('./mail/while-open.ts'),
  },
  {
    id: 'ombrick',
    name: 'Ombrick',
    glyph: 'img:./brand/ombrick-icon.png',
    note: 'notes and caches that stay yours',
    group: 'app',
    window: 'frame',
    get url() {
      return hosts.notesSite
    },
  },
  {
    id: 'map',
    name: 'Velmora',
    glyph: '🗺',
    note: 'the land, block by block',
    words: 'plot, parcel, property, real estate',
    group: 'app',
    screen: screen(
      () => import('./land/land.tsx'),
      ({ at }) => ({ at }),
    ),
  },
  {
    id: 'games',
    name: 'Games',
    glyph: '🕹',
    note: 'Brevhold, the maze, the ski run, the casino and more, with how you stand and the boards',
    group: 'app',
    folder: ['brevhold', 'maze', 'ski', 'casino', 'oasis', 'halls', 'conquest', 'clicker', 'pet-game'],
    screen: screen(
      () => import('./games/games.tsx'),
      ({ home, openApp }) => ({ games: home.games(), onOpen: openApp, onEdit: home.editGames }),
    ),
  },
  {
    id: 'brevhold',
    name: 'Brevhold',
    glyph: '🏡',
    note: 'a whole town to live in with your friends: get a job, buy a lot and build a house, run for mayor',
    group: 'app',
    get url() {
      return hosts.townGame
    },
  },
  {
    id: 'names',
    name: 'Registry',
    glyph: '🏷',
    note: 'names and boards of your own',
    words: 'domain, handle, username',
    group: 'app',
    screen: walletScreen(() => import('#wallet-screens/names/names-screen.tsx')),
  },
  {
    id: 'id',
    name: 'ID',
    glyph: '🪪',
    note: 'your card: who you are here, and your numbers',
    group: 'app',
    screen: screen(() => import('./id-card/id-card.tsx')),
  },
  {
    id: 'workshop',
    name: 'Workshop',
    glyph: '🛠️',
    note: 'make a small app, try it, and publish it',
    words: 'code, program, website',
    group: 'app',
    screen: screen(
      () => import('./tods/workshop.tsx'),
      ({ ask, openApp, openWindow }) => ({
        onTry: ({ name, title }) => openWindow('draft', `${title} (try)`, name),
        onAsk: ask,
        onOpenApp: openApp,
      }),
    ),
  },
  {
    id: 'den',
    name: 'Den',
    glyph: '🦊',
    note: 'small apps that people made: add one, or remove it',
    words: 'mini apps, tools',
    group: 'app',
    screen: screen(
      () => import('./tods/den.tsx'),
      ({ at, openApp }) => ({ at, onOpenApp: openApp }),
    ),
    whileOpen: () => import('./tods/while-open.ts'),
  },
  {
    id: 'profile',
    name: 'Profile',
    glyph: '🦊',
    note: 'your name, your picture, your flag',
    words: 'avatar, photo, username',
    group: 'app',
    screen: walletScreen(() => import('#wallet-screens/profile/profile-screen.tsx')),
  },
  {
    id: 'dravo',
    name: 'Dravo',
    glyph: '📚',
    note: 'Dravo on chain: every page, every version, every link, read straight from the chain; write and edit from there',
    words: 'article, wiki, knowledge',
    group: 'app',
    window: 'chainsite',
    site: 'dravo',
    siteless: 'dravo',
  },
  {
    id: 'encyclopedia',
    name: 'Dravo',
    glyph: '📚',
    note: 'the encyclopedia that anyone writes, with every version kept',
    group: 'app',
    window: 'dravo',
    unlisted: true,
    screen: screen(
      () => import('./encyclopedia/encyclopedia.tsx'),
      ({ at, walletName }) => ({ at, walletName }),
    ),
  },
  {
    id: 'classifieds',
    name: 'Dwelm List',
    glyph: '📌',
    note: 'for sale, housing, jobs, gigs, free',
    words: 'flat, apartment, sell, buy',
    group: 'app',
    window: 'dwelm',
    screen: screen(
      () => import('./classifieds/classifieds.tsx'),
      ({ at, walletName }) => ({ at, walletName }),
    ),
  },
  {
    id: 'glimwicks',
    name: 'Glimwicks',
    glyph: 'img:./brand/glimwicks-icon.png',
    note: 'a collection of pictures, and who holds them',
    group: 'app',
    window: 'frame',
    get url() {
      return hosts.glimwicks
    },
  },
  {
    id: 'pictures',
    name: 'Drawn pictures',
    glyph: 'img:./brand/drawn-pictures-icon.png',
    note: 'pictures drawn by hand, one of each',
    group: 'app',
    window: 'frame',
    get url() {
      return hosts.partnerPictures
    },
  },
  {
    id: 'pet-game',
    name: 'Pets',
    glyph: '🎮',
    note: 'play with the drawn pictures that you hold',
    group: 'app',
    window: 'frame',
    get url() {
      return hosts.partnerPets
    },
    twetchFirst:
      'This game is played with the drawn pictures in your Twetch account. Link the account to this wallet once, and every one of them can play.',
  },
  {
    id: 'headwear',
    name: 'Caps',
    glyph: 'img:./brand/caps-icon.png',
    note: 'limited headwear, paid in BSV only',
    group: 'app',
    window: 'frame',
    get url() {
      return hosts.partnerShop
    },
  },
  {
    id: 'lab',
    name: 'Lab',
    glyph: 'img:./brand/lab-icon.png',
    note: 'experiments, tools and games of one person',
    group: 'app',
    window: 'frame',
    get url() {
      return hosts.partnerLab
    },
  },
  {
    id: 'catalogue',
    name: 'Catalogue',
    glyph: 'img:./brand/catalogue-icon.png',
    note: 'data that nobody can change',
    group: 'app',
    window: 'frame',
    get url() {
      return hosts.partnerData
    },
  },
  {
    id: 'explorer',
    name: 'Explorer',
    glyph: '🔍',
    note: 'blocks, transactions and addresses of the chain',
    group: 'app',
    window: 'frame',
    get url() {
      return hosts.explorerPages
    },
  },
  {
    id: 'morvik',
    name: 'Morvik',
    glyph: 'img:./brand/morvik-icon.png',
    note: 'the timeline: what people write, read and pass on',
    words: 'news, social, feed, people',
    group: 'app',
    window: 'frame',
    get url() {
      return hosts.socialSite
    },
  },
  {
    id: 'twetch',
    name: 'Twetch',
    glyph: '💬',
    note: 'posts and collectibles on Twetch',
    group: 'app',
    window: 'frame',
    get url() {
      return hosts.twetchSite
    },
  },
  {
    id: 'varnok',
    name: 'Varnok',
    glyph: 'img:./brand/varnok-icon.png',
    note: 'Varnok on chain: every room open to everyone, read straight from the chain; talk right there',
    words: 'chat, message, group, people, friends',
    group: 'app',
    window: 'chainsite',
    site: 'varnok',
  },
  {
    id: 'declare',
    name: 'ZEZ',
    glyph: 'img:./brand/zez-icon.png',
    note: 'say you are the best at something, and let everyone decide',
    group: 'app',
    screen: screen(() => import('./declare/declare.tsx')),
  },
  {
    id: 'predict',
    name: 'Moskel',
    glyph: 'img:./brand/moskel-icon.png',
    note: 'bet on what will happen; only the arbiters can open the pot',
    words: 'gamble, prediction, odds',
    group: 'app',
    screen: screen(() => import('./predictions/predictions.tsx')),
    siteRequests: { 'moskel-bet': () => import('./predictions/site-bet.ts') },
  },
  {
    id: 'quelvistor',
    name: 'Quelvistor',
    glyph: '⏳',
    note: 'what the network wrote down, hour by hour',
    group: 'app',
    screen: screen(() => import('./indexer/indexer.tsx')),
  },
  {
    id: 'zortaswap',
    name: 'Coins ⇄ BSV',
    glyph: '🌉',
    note: 'swap SOL, HYPE or BELLS to and from BSV, run by our partner Zorta',
    words: 'exchange, trade',
    group: 'app',
    window: 'frame',
    get url() {
      return swapPage()
    },
  },
  {
    id: 'coins',
    name: 'Sundrel',
    glyph: 'img:./brand/sundrel-icon.png',
    note: 'coins of the network: their prices, pools and launches',
    words: 'trade, exchange, tokens, buy',
    group: 'app',
    screen: screen(
      () => import('./coins/coins.tsx'),
      ({ at }) => ({ at }),
    ),
  },
  {
    id: 'void',
    name: 'Sites',
    glyph: '🕳️',
    note: 'put a site on chain, sealed or open to all',
    words: 'website, web page, homepage, publish',
    group: 'app',
    window: 'voidpub',
    screen: screen(
      () => import('./sites/sites.tsx'),
      ({ at, openApp }) => ({ at, onOpenApp: openApp }),
    ),
  },
  {
    id: 'sumaris',
    name: 'Sumaris',
    glyph: '🌌',
    note: 'the whole network as a sky to fly through',
    group: 'app',
    screen: screen(
      () => import('./network-maps/sumaris.tsx'),
      ({ at }) => ({ at }),
    ),
  },
  {
    id: 'netmap',
    name: 'Network map',
    glyph: '🗺️',
    note: "where the network's machines are",
    group: 'app',
    screen: screen(() => import('./network-maps/netmap.tsx')),
  },
  {
    id: 'oramel',
    name: 'Oramel',
    glyph: '🪷',
    note: 'ask anything; private words stay on this device',
    words: 'assistant, question, help',
    group: 'app',
    screen: screen(() => import('./assistant/assistant.tsx')),
  },
  {
    id: 'paint',
    name: 'Paint',
    glyph: '🎨',
    note: 'one canvas on chain that keeps growing: 1 sat a pixel, 2 to paint over one',
    words: 'draw, pixel art',
    group: 'app',
    screen: screen(() => import('./paint/paint.tsx')),
  },
  {
    id: 'richlist',
    name: 'Rich list',
    glyph: '🏆',
    note: 'who holds the most numbers, land and coins',
    group: 'app',
    screen: screen(() => import('./holders/rich-list.tsx')),
  },
  {
    id: 'disputes',
    name: 'Disputes',
    glyph: '⚖️',
    note: 'escrow orders a buyer disputed, for the arbiter to settle',
    group: 'app',
    screen: screen(() => import('./holders/disputes.tsx')),
  },
  {
    id: 'library',
    name: 'Library',
    glyph: '🗂',
    note: 'everything you hold, in folders of your own',
    words: 'photos, images, nft, collectibles, files',
    group: 'app',
    screen: screen(() => import('./library/library.tsx')),
  },
  {
    id: 'player',
    name: 'Player',
    glyph: '♪',
    note: 'your songs and videos, and ten tracks to begin with',
    words: 'music, audio, podcast, listen',
    group: 'app',
    screen: screen(() => import('./player/player.tsx')),
    whileOpen: () => import('./player/while-open.ts'),
  },
  {
    id: 'radio',
    name: 'Radio',
    glyph: '📻',
    note: 'a payment sent as sound, out loud or by radio, and one heard and handed to the network: no internet between the two',
    group: 'app',
    screen: screen(() => import('./radio/radio.tsx')),
  },
  {
    id: 'clicker',
    name: 'Clicker',
    glyph: '👆',
    note: 'pick a word and click: every click is a transaction of its own saying it on the chain, and a firework; the words race to the Moon and on',
    group: 'app',
    screen: screen(() => import('./clicker/clicker.tsx')),
  },
  {
    id: 'kit',
    name: 'Kit',
    glyph: '⌨️',
    note: 'folders of code on chain, with every version',
    group: 'app',
    screen: screen(() => import('./sites/kit.tsx')),
  },
  {
    id: 'zevizo',
    name: 'Zevizo',
    glyph: '◆',
    note: 'the collectibles of your Twetch accounts',
    group: 'app',
    screen: screen(
      () => import('./twetch/zevizo.tsx'),
      ({ at }) => ({ at }),
    ),
    whileOpen: () => import('./twetch/while-open.ts'),
  },
  {
    id: 'twetchlink',
    name: 'Link Twetch',
    glyph: '🔗',
    note: 'bring a Twetch account to this wallet',
    group: 'app',
    screen: screen(
      () => import('./twetch/link/link-app.tsx'),
      ({ at, apps, close, openApp }) => ({ at, apps, close, openApp }),
    ),
  },
  {
    id: 'ploove',
    name: 'Tazzlevid',
    glyph: '▶',
    note: 'videos that people put on chain',
    words: 'film, movie, watch, tv',
    group: 'app',
    screen: screen(
      () => import('./ploove/ploove.tsx'),
      ({ walletName }) => ({ walletName }),
    ),
  },
  {
    id: 'snivvit',
    name: 'Brakewood',
    glyph: 'img:./brand/brakewood-icon.png',
    note: 'boards with threads, on any subject',
    group: 'app',
    screen: screen(
      () => import('./community-board/community-board.tsx'),
      ({ walletName }) => ({ walletName }),
    ),
  },
  {
    id: 'market',
    name: 'Market',
    glyph: '🏷',
    note: 'goods, files, ordinals: one payment, one order',
    words: 'shop, buy, sell, store, purchase',
    group: 'app',
    screen: screen(
      () => import('./market/market.tsx'),
      ({ at, walletName }) => ({ at, walletName }),
    ),
    whileOpen: () => import('./market/while-open.ts'),
  },
  {
    id: 'mint',
    name: 'Mint',
    glyph: '🪄',
    note: "make a collection, or a piece of somebody's",
    words: 'nft, create, art',
    group: 'app',
    screen: screen(() => import('./mint/mint.tsx')),
  },
  {
    id: 'allapps',
    name: 'Find apps',
    glyph: '⊕',
    note: 'every app on the network: open one, add it to your home, or list your own',
    group: 'app',
    window: 'allapps',
    unlisted: true,
    screen: screen(
      () => import('./directory/directory.tsx'),
      ({ apps, home, openApp }) => ({ apps, home, openApp }),
    ),
  },
  {
    id: 'ads',
    name: 'Ads',
    glyph: '📣',
    note: "buy minutes in the network's ad slots",
    group: 'app',
    screen: screen(() => import('./ads/ads.tsx')),
  },
  {
    id: 'mylistings',
    name: 'My listings',
    glyph: '📋',
    note: 'all you have for sale, in one place',
    group: 'app',
    screen: screen(() => import('./market/mine/my-listings.tsx')),
  },
  {
    id: 'chan',
    name: 'Hexrel',
    glyph: 'img:./brand/hexrel-icon.png',
    note: 'boards whose threads begin with a picture',
    group: 'app',
    unlisted: true,
    screen: screen(
      () => import('./image-board/image-board.tsx'),
      ({ walletName }) => ({ walletName }),
    ),
  },
  {
    id: 'hexrel',
    name: 'Hexrel',
    glyph: 'img:./brand/hexrel-icon.png',
    note: 'Hexrel on chain: the boards, read straight from the chain; post right there',
    group: 'app',
    window: 'chainsite',
    site: 'hexrel',
    siteless: 'chan',
  },
  {
    id: 'maze',
    name: 'Velmora Maze',
    glyph: '▦',
    note: 'walk the land from within, one room for every block',
    group: 'app',
    screen: screen(
      () => import('./maze/maze.tsx'),
      ({ close }) => ({ onLeave: close }),
    ),
    atRest: lazyScreen(() => import('./maze/at-rest.tsx')),
  },
  {
    id: 'ski',
    name: 'Velmora Downhill',
    glyph: '⛷',
    note: 'ski out from Genesis through every district, ahead of the avalanche; how far you get goes on the map',
    group: 'app',
    screen: screen(() => import('./ski/ski.tsx')),
  },
  {
    id: 'casino',
    name: 'Velmora Grand Casino',
    glyph: '🎰',
    note: 'tables that anybody can check',
    words: 'gamble, poker, roulette, slots, cards',
    group: 'app',
    screen: screen(() => import('./casino/casino.tsx')),
  },
  {
    id: 'halls',
    name: 'Rur Idezo',
    glyph: '▤',
    note: "endless halls hung with the network's posts and memes: the same seed is always the same place; a headset can walk them too",
    group: 'app',
    screen: screen(
      () => import('./halls/halls.tsx'),
      ({ apps, openApp }) => ({
        toOasis: apps().some(({ id }) => id === 'oasis') ? () => openApp('oasis') : undefined,
      }),
    ),
  },
  {
    id: 'oasis',
    name: 'The Ravid',
    glyph: '🌴',
    note: 'the network as a city to walk in',
    group: 'app',
    screen: screen(
      () => import('./ravid/ravid.tsx'),
      ({ apps, openApp }) => ({ Maze, apps: apps(), openApp }),
    ),
  },
  {
    id: 'conquest',
    name: 'Viv Evizu',
    glyph: 'img:./brand/vivevizu-icon.png',
    note: 'build a city on land of your own',
    words: 'strategy, castle, plot',
    group: 'app',
    screen: screen(
      () => import('./city/city.tsx'),
      ({ at }) => ({ at }),
    ),
  },
  {
    id: 'personalize',
    name: 'Personalize',
    glyph: '🎨',
    note: 'wallpaper, colours, icons and sounds',
    words: 'settings, theme, background',
    group: 'app',
    screen: screen(() => import('#desktop/personalize/personalize.tsx')),
  },
  {
    id: 'crask',
    name: 'Crask',
    glyph: 'img:./brand/crask-icon.png',
    note: 'point machines at the pool, and see their pay',
    group: 'app',
    screen: screen(() => import('./node/node.tsx')),
  },
  {
    id: 'vote',
    name: 'Pravel',
    glyph: 'img:./brand/pravel-icon.png',
    note: 'polls and elections that anybody can check',
    words: 'vote, voting, ballot, survey',
    group: 'app',
    screen: screen(
      () => import('./polls/polls.tsx'),
      ({ walletName }) => ({ walletName }),
    ),
    whileOpen: () => import('./polls/while-open.ts'),
    siteRequests: { 'cast-vote': () => import('./polls/cast-vote.ts') },
  },
  {
    id: 'quarfe',
    name: 'Quarfe',
    glyph: '🔎',
    note: 'search the whole network',
    group: 'app',
    screen: screen(
      () => import('./search/search.tsx'),
      ({ apps, openApp, openWindow }) => ({
        apps: withFinder(apps),
        openApp,
        openPage: (id, name) => openWindow('apppage', name, id),
      }),
    ),
  },
  {
    id: 'wallet',
    name: 'Wallet',
    glyph: '🔑',
    note: 'send, receive, back up',
    words:
      'settings, backup, password, recovery phrase, history, transactions, pay, money, balance, swap, dollar, stablecoin',
    group: 'app',
  },
  {
    id: 'terminal',
    name: 'Terminal',
    glyph: '›',
    note: 'a prompt that reads the wallet, pays and opens every app',
    group: 'app',
    unlisted: true,
    screen: screen(
      () => import('./terminal/terminal.tsx'),
      ({ apps, openApp, ask }) => ({ apps: withFinder(apps), openApp, ask }),
    ),
  },
  {
    id: 'tod',
    name: 'Small app',
    glyph: '◈',
    note: 'one small app that the user installed',
    group: 'app',
    unlisted: true,
    screen: screen(
      () => import('./tods/tod-window.tsx'),
      ({ at, ask, openApp }) => ({ name: at?.place ?? '', onAsk: ask, onOpenApp: openApp }),
    ),
  },
  {
    id: 'draft',
    name: 'Small app',
    glyph: '◈',
    note: 'a small app from the workshop, to try out',
    group: 'app',
    unlisted: true,
    screen: screen(
      () => import('./tods/draft-window.tsx'),
      ({ at, ask, openApp }) => ({ name: at?.place ?? '', onAsk: ask, onOpenApp: openApp }),
    ),
  },
  {
    id: 'notescaches',
    name: 'Ombrick',
    glyph: 'img:./brand/ombrick-icon.png',
    note: 'caches of the former notes service that are still in the wallet',
    group: 'app',
    unlisted: true,
    // Opens in place of the notes service while the wallet still holds caches of it.
    window: 'ombrick',
    screen: screen(
      () => import('./notes-caches/notes-caches.tsx'),
      ({ close, openNotes }) => ({
        onOpen: () => {
          close()
          openNotes()
        },
      }),
    ),
  },
  {
    id: 'pocket',
    name: 'Posting pocket',
    glyph: '🪙',
    note: 'the small wallet that pays for posts without a name',
    group: 'app',
    unlisted: true,
    screen: walletScreen(() => import('#wallet-screens/pocket/pocket-window.tsx')),
  },
  {
    id: 'founders',
    name: 'Founders',
    glyph: '📊',
    note: 'what the network earns, who uses it, and what fails in it',
    group: 'app',
    unlisted: true,
    screen: screen(
      () => import('./founders/founders.tsx'),
      ({ apps, openApp }) => ({ apps, openApp }),
    ),
  },
  {
    id: 'apppage',
    name: 'App page',
    glyph: '🌐',
    note: 'what an app is, on a page of its own',
    group: 'app',
    unlisted: true,
    screen: screen(
      () => import('#ui/icons/app-page.tsx'),
      ({ at, openApp }) => ({ id: at?.place ?? '', onOpenApp: openApp }),
    ),
  },
]

/**
 * Adds "Find apps" to the desktop's list of apps. The list leaves this app out, because the launcher adds it itself.
 */
function withFinder(apps: Desk['apps']): Desk['apps'] {
  return () => [...apps(), ...APPS.filter(({ id }) => id === 'allapps')]
}

/** The address of the swap partner's page, in the version that other pages can embed. */
function swapPage(): string {
  const look = { mode: 'swap', partner: 'quenrix', name: 'Quenrix', theme: 'dark', accent: '#a984e8' }
  return `${hosts.swapPartner}/embed.html?${new URLSearchParams({ ...look, host: hosts.productSite })}`
}

const APP_OF_ID = new Map(APPS.map((app) => [app.id, app]))

export const appOfId = (id: string): App | undefined => APP_OF_ID.get(id)

/** The first app that opens this kind of window. */
export const appOfWindow = (kind: string): App | undefined => APPS.find(({ id, window = id }) => window === kind)

/** Whether the app can be opened. If not, it has no icon, but its id stays in people's home layouts. */
export function isThere({ id, screen, window, url, site, siteless, folder }: App): boolean {
  if (folder) return folder.some((member) => isThere(appOfId(member) ?? NOWHERE))
  if (site)
    return siteless !== undefined || id === 'varnok' || hosts.chainApps.some((pin) => pin.startsWith(`${site}=`))
  if (url !== undefined) return !new URL(url).hostname.endsWith('.invalid')
  return screen !== undefined || id === 'wallet' || (window !== undefined && DESKTOP_WINDOWS.has(window))
}

const NOWHERE: App = { id: '', name: '', glyph: '', note: '', group: 'app' }

/** Kinds of window that the desktop draws itself, without an app's screen. */
const DESKTOP_WINDOWS: ReadonlySet<string> = new Set(['browser'])
