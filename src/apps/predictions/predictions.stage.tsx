// Moskel in its states: ?at=question|bet opens another page.
import type { ComponentProps } from 'react'
import { unixNow } from '#common/clock.ts'
import { AppStage } from '../../../test/app-stage.tsx'
import Predictions from './predictions.tsx'

/**
 * The closing time is set when the module loads, 700,000 seconds or about eight days ahead, so the
 * question still takes bets. Its bets are dated 0, 7,000 and 14,000 seconds back.
 */
const BRIDGE = {
  txid: 'a'.repeat(64),
  q: 'Will the lantern bridge open before New Year’s Eve?',
  about: 'Open means that a person can walk across it, lit, at night.',
  yesPct: 63,
  total: 124_800_000,
  open: true,
  closes: unixNow() + 700_000,
  bets: [
    ['yes', 5_000_000],
    ['no', 12_000_000],
    ['yes', 400_000],
  ].map(([side, sats], at) => ({ side, sats, ts: unixNow() - at * 7000 })),
}
const SNOW = { ...BRIDGE, txid: 'b'.repeat(64), q: 'Snow on the market square by Friday?', yesPct: 22, total: 900_000 }

/**
 * The list shows two questions that still take bets and one that is settled as "no". Only the
 * first has an answer for its own page.
 */
const STAGE: ComponentProps<typeof AppStage> = {
  answers: {
    '/api/markets': { markets: [BRIDGE, SNOW, { ...SNOW, txid: 'c'.repeat(64), outcome: 'no', open: false }] },
    [`/api/market/${BRIDGE.txid}`]: BRIDGE,
  },
  empty: { '/api/markets': { markets: [] } },
  ways: { question: ['Will the lantern'], bet: ['Will the lantern', 'Yes'] },
  app: () => <Predictions />,
}

export const Moskel = () => <AppStage {...STAGE} />
