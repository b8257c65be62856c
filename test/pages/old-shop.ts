// A shop written for the Yours wallet's browser extension, with nothing but the object that it leaves in every page.
import { button } from './button.ts'

interface Yours {
  isReady: boolean
  connect(): Promise<string>
  isConnected(): Promise<boolean>
  getAddresses(): Promise<{ bsvAddress: string }>
  getBalance(): Promise<{ satoshis: number }>
  sendBsv(payments: { address: string; satoshis: number }[]): Promise<{ txid: string; rawtx: string }>
  signMessage(wish: { message: string }): Promise<{ address: string; sig: string }>
  on(event: string, listener: () => void): void
}

const TILL = '1CounterpartyXXXXXXXXXXXXXXXUWLpVr'
const yours = (window as unknown as { yours: Yours }).yours

button('Connect', async () => (yours.isReady ? yours.connect() : 'not ready'))
button('Who is it?', async () => ({ ...(await yours.getAddresses()), ...(await yours.getBalance()) }))
button('Buy a mug', () => yours.sendBsv([{ address: TILL, satoshis: 7_000 }]))
button('Sign in', () => yours.signMessage({ message: 'mugs.example, 9 o’clock' }))
yours.on('signedOut', () => {
  document.title = 'Signed out'
})
