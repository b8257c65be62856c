// Guesses what an output holds, if the indexer lists it but cannot name it.
import { LockingScript } from '@bsv/sdk'
import { fromHex } from '#common/bytes.ts'
import type { UnknownOutput } from '#common/types/wallet.ts'
import { keptList } from '../content/kept-text.ts'
import { p2pkhHash } from '../scripts/p2pkh.ts'
import { printable } from '../scripts/run/printable.ts'
import { outputScriptAt } from '../tx/read.ts'

const SCRIPT_MAX = 3000
const DECODED_MAX = 1500
const MARKER_SHOWN = 20

const GUESSES: readonly (readonly [sign: RegExp, guess: string])[] = [
  [/sigil/, 'Sigil'],
  [/ord\b/, 'Ordinal the indexer missed'],
  [/\brun\b/, 'RUN'],
  [/stas/, 'STAS'],
]

const cut = (text: string, max: number) => (text.length > max ? `${text.slice(0, max)}…` : text)

function opcodesOf(script: string): string {
  try {
    return LockingScript.fromHex(script).toASM()
  } catch {
    return ''
  }
}

function guessFrom(markers: readonly string[]): string | null {
  const text = markers.join(' ').toLowerCase()
  const known = GUESSES.find(([sign]) => sign.test(text))
  if (known) return known[1]
  return markers[0] ? `Unrecognized (${markers[0].slice(0, MARKER_SHOWN)})` : null
}

/**
 * Adds the output's script, its opcodes, the texts in it and, if there are any clues, a guess in words. Returns the
 * output unchanged if the transaction does not have it, or is damaged.
 */
export function describeUnknown(output: UnknownOutput, rawTxHex: string): UnknownOutput {
  try {
    const script = outputScriptAt(rawTxHex, output.vout)
    if (script === null) return output
    const decoded = opcodesOf(script)
    const bytes = fromHex(script)
    if (p2pkhHash(bytes)) return { ...output, script, decoded, markers: [], guess: 'Plain output, most likely dust' }
    const markers = printable(bytes).match(/[^\0]{4,}/g) ?? []
    return {
      ...output,
      script: cut(script, SCRIPT_MAX),
      decoded: cut(decoded, DECODED_MAX),
      markers: keptList(markers),
      guess: guessFrom(markers),
    }
  } catch {
    return output // The transaction is damaged.
  }
}
