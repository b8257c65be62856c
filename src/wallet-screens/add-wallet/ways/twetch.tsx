import { Details } from '#ui/lists/details.tsx'
import { PhraseBox } from '#wallet-screens/phrase/phrase-box.tsx'
import { hasPhraseLength, wordCountText, wordsOf } from '#wallet-screens/phrase/word-count.ts'
import type { FieldsProps, Way } from '../draft.ts'

/** Adds a Twetch wallet by its recovery phrase. */
export const twetch: Way = {
  title: 'Twetch wallet',
  icon: 'words',
  Fields: TwetchFields,
  action: 'Find everything',
  isReady: ({ phrase }) => hasPhraseLength(phrase),
  nameExample: 'Twetch (named for its account)',
  add: ({ phrase, name }) => window.quenrix.wallet.addMnemonic(wordsOf(phrase).join(' '), name, '', 'twetch'),
}

function TwetchFields({ draft, change }: FieldsProps) {
  return (
    <>
      <PhraseBox
        label="Your Twetch wallet's recovery phrase"
        placeholder="the 12 words of your Twetch wallet"
        hint={draft.phrase.trim() && wordCountText(draft.phrase)}
        focused
        value={draft.phrase}
        onChange={(phrase) => change({ phrase })}
      />
      <Details>
        It comes in as a Twetch wallet: your Twetch money, your account key and the addresses Twetch keeps your Zevizo
        at. Quenrix asks Twetch once which account it is, for this wallet only.
      </Details>
    </>
  )
}
