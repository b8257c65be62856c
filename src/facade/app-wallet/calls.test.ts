import { expect, test } from 'vitest'
import { MasterWallet } from '#engine/master-wallet.ts'
import { session } from '../session.ts'
import { callAppWallet, callYours } from './calls.ts'
import { openToPages } from './opened.ts'
import { setPermissionPrompt } from './permissions/asker.ts'

test('a yes for one wallet is none for the one that the user went to meanwhile', async () => {
  const engine = new MasterWallet(null)
  await engine.createNativeWallet('Public')
  await engine.createNativeWallet('Private')
  const ids = engine.sources.map(({ id }) => id)
  session.engine = engine
  const end = openToPages(engine)
  const calls = [
    () => callAppWallet('getPublicKey', { identityKey: true }, 'shop.example'),
    () => callYours('connect', {}, 'shop.example'),
  ]
  for (const call of calls) {
    engine.setIdentitySource(ids[0] ?? '')
    setPermissionPrompt(async () => {
      engine.setIdentitySource(ids[1] ?? '')
      return { approved: true, rememberMinutes: 60 }
    })
    await expect(call()).rejects.toThrow('declined')
    expect(session.permissions?.list()).toEqual([])
  }
  end()
  session.engine = null
})
