// Mail in its states: ?at=letter|odd|write opens another page.
import type { ComponentProps } from 'react'
import { unixNow } from '#common/clock.ts'
import type { ReceivedMail } from '#common/types/facade-services.ts'
import { AppStage, LANDSCAPE } from '../../../test/app-stage.tsx'
import { IDENTITY, sealOf } from '../../../test/samples.ts'
import Mail from './mail.tsx'

/**
 * In seconds, like `t` in a letter.
 */
const HOUR = 3600
const RADIO = `Dear Ada,

You were right about the capacitor. It was the small one behind the dial, dry as a biscuit. I changed it this afternoon and at four o’clock my grandfather’s radio spoke for the first time since 1987.

It said that rain is coming from the west.

Kofi`

/**
 * Builds a verified letter written `hours` ago: 30 gives a `t` that is 108,000 seconds before now.
 * The subject is also the id, so each sample needs a subject of its own, or Mail would take two of
 * them for one letter.
 */
const letter = (from: string, hours: number, subject: string, text = ''): ReceivedMail => ({
  id: subject,
  verified: true,
  senderKey: IDENTITY.pub,
  mail: {
    p: 'vykmail',
    from,
    to: ['ada@wallet.invalid'],
    subject,
    text,
    inReplyTo: null,
    t: unixNow() - hours * HOUR,
    pub: IDENTITY.pub,
    sig: '',
  },
})

/**
 * One letter with a text, one without, and one that is not verified. In the last, the spread has
 * to come first, or its `verified: true` would win.
 */
const LETTERS: ReceivedMail[] = [
  letter('kofi@wallet.invalid', 0, 'The radio works again', RADIO),
  letter('lena@wallet.invalid', 30, 'Re: the ridge, before sunrise'),
  {
    ...letter('support@wallet-help.example', 90, 'Your phrase is about to expire', 'Reply with your twelve words.'),
    verified: false,
    why: 'it was sent by a different key than signed it',
  },
]

/**
 * The names in `ways` are the values of `?at=`. `write` goes through the open letter and Reply, so
 * it shows a reply and not a blank letter.
 */
const STAGE: ComponentProps<typeof AppStage> = {
  answers: {
    [`/api/resolve/${IDENTITY.address}`]: { display: '$ada' },
    '/api/faces': { faces: [{ a: IDENTITY.address, n: 'Kofi', p: `${'a'.repeat(64)}_0` }] },
  },
  picture: LANDSCAPE,
  ways: {
    letter: ['The radio works'],
    odd: ['Your phrase'],
    write: ['The radio works', 'Reply'],
  },
  facade: {
    wallet: { varnokKept: sealOf(() => IDENTITY.address) },
    mail: { list: () => LETTERS, ack: () => {} },
  },
  app: () => <Mail />,
}

export const Letters = () => <AppStage {...STAGE} />
