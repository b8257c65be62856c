// The maker's network server, at two addresses with one state. Each group of its paths is a file in `reader/`.
import type { Service } from '../service.ts'
import { adminRoutes } from './reader/admin.ts'
import { appRoutes } from './reader/apps/apps.ts'
import { POT_SEATS } from './reader/apps/casino.ts'
import { chatRoutes } from './reader/chat/chat.ts'
import { coinRoutes } from './reader/coins/routes.ts'
import { landRoutes } from './reader/land.ts'
import { mneeRoutes } from './reader/money/mnee.ts'
import { onrampRoutes } from './reader/money/onramp.ts'
import { priceRoutes } from './reader/money/price.ts'
import { tipRoutes } from './reader/money/tips.ts'
import { boardRoutes } from './reader/names/boards.ts'
import { nameRoutes } from './reader/names/names.ts'
import { networkRoutes } from './reader/network.ts'
import { bookRoutes } from './reader/people/books.ts'
import { flagRoutes } from './reader/people/flags.ts'
import { mailRoutes } from './reader/people/mail.ts'
import { ownFaceRoutes } from './reader/people/own-face.ts'
import { peopleRoutes } from './reader/people/people.ts'
import { twetchLinkRoutes } from './reader/people/twetch-links.ts'
import { webAccountRoutes } from './reader/people/web-accounts.ts'
import { memeRoutes } from './reader/pieces/memes.ts'
import { pieceRoutes } from './reader/pieces/pieces.ts'
import { sponsorInscribeRoutes } from './reader/pieces/sponsor-inscribe.ts'
import { verdictRoutes } from './reader/pieces/verdicts.ts'
import { anonymousRoutes } from './reader/records/anonymous.ts'
import { recordListRoutes } from './reader/records/lists.ts'
import { recordWritingRoutes } from './reader/records/writing.ts'
import { relayRoutes } from './reader/relay.ts'
import { reportRoutes } from './reader/reports.ts'
import { sessionRoutes } from './reader/sessions.ts'
import { siteRoutes } from './reader/sites.ts'

/**
 * Both names belong to one service with one table of routes. What is written through one address
 * can be read through the other, so a client that changes over to the fallback finds the same
 * state.
 */
export const reader: Service = {
  names: ['reader', 'fallback-reader'],
  // `potSeatKeys` is not an address but the public part the clients need to know of each seat. It
  // travels with the hosts because it comes from the same `POT_SEATS` that the casino's paths are
  // built around.
  hosts: (at) => ({
    reader: at('reader'),
    fallbackReader: at('fallback-reader'),
    potSeatKeys: POT_SEATS.map(({ key }) => key),
  }),
  // The groups are spread into one object whose keys are the method and the path. If two groups
  // held the same key, the lower one would replace the upper one without any error, so a new path
  // must differ from those in all the other groups. Most groups share state through `world`, and
  // `appRoutes` also gets `closed`.
  routes: (world, closed) => ({
    ...priceRoutes(world),
    ...nameRoutes(world),
    ...boardRoutes(world),
    ...sponsorInscribeRoutes(world),
    ...bookRoutes(),
    ...coinRoutes(world),
    ...landRoutes(world),
    ...mailRoutes(world),
    ...memeRoutes(world),
    ...mneeRoutes(world),
    ...networkRoutes(world),
    ...onrampRoutes(world),
    ...relayRoutes(world),
    ...sessionRoutes(world),
    ...recordWritingRoutes(world),
    ...recordListRoutes(world),
    ...anonymousRoutes(world),
    ...peopleRoutes(world),
    ...ownFaceRoutes(world),
    ...flagRoutes(world),
    ...chatRoutes(world),
    ...tipRoutes(world),
    ...siteRoutes(world),
    ...pieceRoutes(world),
    ...verdictRoutes(world),
    ...twetchLinkRoutes(world),
    ...webAccountRoutes(),
    ...adminRoutes(world),
    ...reportRoutes(world),
    ...appRoutes(world, closed),
  }),
}
