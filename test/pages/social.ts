// A site that the wallet trusts, with an advert in it.
import { P2PKH, WalletClient } from '@bsv/sdk'
import { button } from './button.ts'

const advert = document.createElement('iframe')
advert.src = 'https://evil.example/'
advert.title = 'Advert'
document.body.append(advert)

const lockingScript = new P2PKH().lock('1CounterpartyXXXXXXXXXXXXXXXUWLpVr').toHex()
button('Tip', () =>
  new WalletClient().createAction({
    description: 'A tip for the author',
    outputs: [{ lockingScript, satoshis: 3_000, outputDescription: 'The tip' }],
    options: { returnTXIDOnly: true },
  }),
)
