// A payment travels by sound to another browser, which has no network at first and hands it on once it has.
import { mkdtemp, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { buildFrame } from '#apps/radio/modem/frame.ts'
import { speak } from '#apps/radio/modem/speak.ts'
import { fromHex } from '#common/bytes.ts'
import { launchBrowser } from './browser.ts'
import { openApp } from './drive/app-driver.ts'
import { fund, openWallet } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

const PAYEE = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'
const SHOP = '12cbQLTFMXRnSzktFkuoG3eHoMeFtpTu3S'
/**
 * Samples per second. The modem's sound and the file's header must use the same rate, or the
 * listener would hear it at the wrong speed.
 */
const RATE = 48_000

/** A sound file with 16 bits a sample, which begins with a second of silence. */
function wav(sound: Float32Array): Buffer {
  // A new array is filled with zeros, so copying the sound in at position RATE leaves exactly one
  // silent second before it.
  const samples = new Float32Array(RATE + sound.length)
  samples.set(sound, RATE)
  // The header takes 44 bytes and each sample two. One second of sound becomes 96,000 samples with
  // the silence, hence 192,044 bytes.
  const file = Buffer.alloc(44 + 2 * samples.length)
  file.write('RIFF')
  file.writeUInt32LE(36 + 2 * samples.length, 4)
  file.write('WAVEfmt ', 8)
  // The 32-bit fields: length of the format block, samples per second, bytes per second, and bytes
  // of sound.
  for (const [at, value] of [
    [16, 16],
    [24, RATE],
    [28, 2 * RATE],
    [40, 2 * samples.length],
  ] as const)
    file.writeUInt32LE(value, at)
  // The 16-bit fields: plain samples, one channel, two bytes per sample, 16 bits.
  for (const [at, value] of [
    [20, 1],
    [22, 1],
    [32, 2],
    [34, 16],
  ] as const)
    file.writeUInt16LE(value, at)
  file.write('data', 36)
  // A sample of 1 becomes 32,000, a little below the 16-bit limit of 32,767, beyond which the
  // write would throw.
  for (const [i, sample] of samples.entries()) file.writeInt16LE(Math.round(32_000 * sample), 44 + 2 * i)
  return file
}

test('a payment by radio keeps its coins reserved, is heard without a network, and arrives once', async () => {
  const { page } = await openWallet()
  // Two coins, so that one is still free while the radio payment holds the other.
  await fund(page, 100_000_000, 100_000_000)
  const radio = await openApp(page, 'Radio')
  await radio.getByLabel('To', { exact: true }).fill(PAYEE)
  await radio.getByLabel('Amount', { exact: true }).fill('0.05')
  await radio.getByRole('button', { name: 'Make the payment' }).click()
  await radio.getByRole('button', { name: '▶ Send by radio' }).first().click()
  await radio.getByText(/^On the air: \d+ bytes/).waitFor()
  const [made] = await page.evaluate(() => window.quenrix.wallet.radioKept())
  // This goes out while the radio payment is still off the network. If it took the same coin, that
  // payment could no longer arrive.
  await page.evaluate((to) => window.quenrix.wallet.send({ to, satoshis: 30_000_000 }), SHOP)

  const sound = join(await mkdtemp(join(tmpdir(), 'radio-')), 'heard.wav')
  await writeFile(sound, wav(speak(buildFrame(fromHex(made?.rawTx ?? '')), RATE)))
  // The microphone is replaced by the sound file and its prompt is accepted unasked. These
  // switches work only at launch, hence a second browser.
  const listener = await launchBrowser(
    '--use-fake-ui-for-media-stream',
    '--use-fake-device-for-media-stream',
    `--use-file-for-fake-audio-capture=${sound}`,
  )
  const other = await openWallet({ permissions: ['microphone'] }, undefined, listener)
  const set = await openApp(other.page, 'Radio')
  await set.getByRole('tab', { name: 'Listen' }).click()
  await set.getByRole('button', { name: '● Listen' }).click()
  // Both services are cut off, so the first attempt has to fail and leave the payment in place for
  // a second press.
  network.fault('arc', { drop: true })
  network.fault('explorer', { drop: true })
  const handOn = set.getByRole('button', { name: 'Hand it to the network' })
  await handOn.click()
  await set.getByText(/^It is not on the network yet/).waitFor()
  network.fault('arc', null)
  network.fault('explorer', null)
  await handOn.click()
  await set.getByText(/^On the network: /).waitFor()
  // The amount of 0.05 BSV is 5,000,000 satoshis, in the first output.
  expect(network.main.tx(made?.txid ?? '')?.outputs[0]?.satoshis).toBe(5_000_000)
  // The sender's wallet did not hand the payment on itself, and learns of it by reading the
  // network again.
  await page.evaluate(() => window.quenrix.wallet.refresh())
  await radio.getByText(/^Handed on\. On the network: /).waitFor()
  await listener.close()
  await page.context().close()
})
