/*
 * Checks the market's plain functions without rendering anything: the lowest bid and the texts of
 * an auction, the steps open to each side of an order, the size of a photographed card, and the
 * error for a photo that does not load. The first import is there for its effect alone and has to
 * run before the modules under test, so keep it at the top.
 */
import '../../../test/page-in-node.ts'
import { expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { leastBid } from '#people/market/bidding.ts'
import { cardSize, photoDataUrl } from './cards/card-photo.ts'
import { auctionLine, ownAuctionText, timeLeft } from './listing/auction-texts.ts'
import { hasAddress, stepsFor } from './orders/offered.ts'

test('an auction shows its highest bid, the time left and the lowest bid that is allowed', () => {
  const auction = { reserve: 500, end: 0, min_inc: 100 }
  const bid = { high: { amount: 700 }, bids: 1, ended: true, winner: null }
  // Without a bid, the reserve of 500 counts. With one, it is the high bid plus the increment: 700
  // + 100 = 800. Without either, the lowest bid is still 1, not 0.
  expect([leastBid(auction, null), leastBid(auction, bid), leastBid({ ...auction, reserve: 0 }, null)]).toEqual([
    500, 800, 1,
  ])
  expect(auctionLine(auction, bid, 'USD')).toBe('Auction · high bid $7.00 (1 bid) · ended')
  const winner = { amount: 700, bidder: 'bob' }
  expect(ownAuctionText(auction, { ...bid, winner }, 'USD')).toBe(
    'Auction · high bid $7.00 (1 bid) · ended. The winner can pay $7.00 for it. Editing it opens it for more bids. If nobody pays, take it down and list it again.',
  )
  // These are seconds. 20 shows as a whole minute instead of 0m, 3,700 is 1h 1m 40s with the rest
  // cut off, and 183,600 is two days and three hours.
  expect([0, 20, 3_700, 183_600].map((left) => timeLeft(left, 0))).toEqual(['now', '1m', '1h 1m', '2d 3h'])
})

test.each([
  ['sending', '', ''],
  ['paid', 'dispute', 'dispute fulfil address'],
  ['paid-escrow', '', 'address'],
  ['shipped', 'dispute receive', 'dispute address'],
  ['disputed', '', 'address'],
  ['complete', 'review', 'review'],
])('an order that is %s offers its buyer "%s" and its seller "%s"', (status, buyer, seller) => {
  // The address is not a step. It is added to the seller's column so that one table also covers
  // the states in which the seller can see where to send things.
  const address = hasAddress({ status, buyer: 'somebody' }) ? ['address'] : []
  expect(stepsFor({ status }, 'buyer').join(' ')).toBe(buyer)
  expect([...stepsFor({ status }, 'seller'), ...address].join(' ')).toBe(seller)
})

// The width stays 2.5 and the height follows the photo: 2.5 × 420 / 300 = 3.5. The result is kept
// between 1 and 6, so 100 x 300 gives 6 instead of 7.5. A photo without a size gets 1.
test.each([
  [300, 420, 3.5],
  [100, 300, 6],
  [3000, 100, 1],
  [0, 0, 1],
])('a card photographed %i x %i is %f high', (width, height, tall) => {
  expect(cardSize({ width, height })).toEqual({ width: 2.5, height: expect.closeTo(tall) })
})

test('a photo that does not load says so', async () => {
  // The request itself succeeds here, so the error can only come from photoDataUrl looking at the
  // response.
  const putBack = answerRequests(async () => new Response(null, { status: 404 }))
  await expect(photoDataUrl('https://pictures.example/back.jpg')).rejects.toThrow(
    'a photo of the card did not load (404)',
  )
  await expect(photoDataUrl('')).rejects.toThrow('a photo of the card did not load')
  putBack()
})
