// Reads an app's payment from the arguments of its call.
import { isHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { bytesIn, listIn, type PageArgs, textIn, textsIn } from '../page-args.ts'

export interface ActionOutput {
  /** Hex. */
  lockingScript: string
  satoshis: number
  /** The name of the basket in which the app wants the output kept. */
  basket?: string
  tags: string[]
  description: string
  customInstructions?: string
}

export interface ActionInput {
  outpoint: string
  /** Hex. The script with which the app unlocks the input itself. */
  unlockingScript?: string
  /** The most bytes that the app's unlocking script will have if it comes later; 0 if none will. */
  unlockingScriptLength: number
  /** Texts that may contain the id of a Sigil's collection, which opens the Sigil. */
  opening: string[]
}

export interface ActionRequest {
  description: string
  labels: string[]
  outputs: ActionOutput[]
  inputs: ActionInput[]
  /** The transactions whose outputs are spent. */
  inputBEEF?: number[]
  /** false if the app wants to look at the payment, or add its scripts, before it is sent. */
  signAndProcess: boolean
  noSend: boolean
  /** Txids of earlier actions to send before this one. */
  sendWith: string[]
  returnTXIDOnly: boolean
}

const DESCRIPTION_MAX = 2_000
const NAME_MAX = 300
const INSTRUCTIONS_MAX = 10_000

/** The most characters that an app may store with the outputs of one payment. */
const KEPT_MAX = 200_000

/** Reads a text that the wallet file will keep for good. Throws if it is too long. */
function shortText(args: unknown, name: string, longest: number): string | undefined {
  const text = textIn(args, name)
  if (text !== undefined && text.length > longest)
    throw new Failure('invalid', `"${name}" may have ${longest} characters at most.`)
  return text
}

export const descriptionIn = (args: unknown): string => textIn(args, 'description')?.slice(0, DESCRIPTION_MAX) ?? ''

export const labelsIn = (args: unknown, name = 'labels'): string[] =>
  textsIn(args, name)
    .slice(0, 100)
    .map((label) => label.slice(0, NAME_MAX))

/** What the app wants remembered about an output. */
export function basketIn(args: unknown): Pick<ActionOutput, 'basket' | 'tags' | 'customInstructions'> {
  const basket = shortText(args, 'basket', NAME_MAX)
  const customInstructions = shortText(args, 'customInstructions', INSTRUCTIONS_MAX)
  return {
    tags: labelsIn(args, 'tags'),
    ...(basket && { basket }),
    ...(customInstructions !== undefined && { customInstructions }),
  }
}

export function readActionRequest(args: PageArgs): ActionRequest {
  const options = pick(args, 'options')
  const inputBEEF = bytesIn(args, 'inputBEEF')
  const outputs = listIn(args, 'outputs').map(readOutput)
  const kept = outputs.filter(({ basket }) => basket).map(({ lockingScript: _, ...texts }) => texts)
  if (JSON.stringify(kept).length > KEPT_MAX)
    throw new Failure('invalid', 'These outputs come with too much text to be kept.')
  return {
    description: descriptionIn(args),
    labels: labelsIn(args),
    outputs,
    inputs: listIn(args, 'inputs').map(readInput),
    ...(inputBEEF && { inputBEEF }),
    signAndProcess: pick(options, 'signAndProcess') !== false,
    noSend: pick(options, 'noSend') === true,
    sendWith: textsIn(options, 'sendWith'),
    returnTXIDOnly: pick(options, 'returnTXIDOnly') === true,
  }
}

function readOutput(output: unknown): ActionOutput {
  const satoshis = pick(output, 'satoshis') ?? 0
  const lockingScript = textIn(output, 'lockingScript')
  // A negative amount would make the question to the user smaller than the payment.
  if (typeof satoshis !== 'number' || !Number.isSafeInteger(satoshis) || satoshis < 0)
    throw new Failure('invalid', 'Output amounts must be whole, non-negative satoshi values.')
  if (lockingScript === undefined || !isHex(lockingScript))
    throw new Failure('invalid', 'An output locking script is not valid hex.')
  const description = shortText(output, 'outputDescription', DESCRIPTION_MAX) ?? ''
  return { lockingScript: lockingScript.toLowerCase(), satoshis, description, ...basketIn(output) }
}

function readInput(input: unknown): ActionInput {
  const unlockingScript = textIn(input, 'unlockingScript')
  if (unlockingScript !== undefined && !isHex(unlockingScript))
    throw new Failure('invalid', 'An unlocking script is not valid hex.')
  const length = Number(pick(input, 'unlockingScriptLength'))
  const named = [textIn(input, 'collectionId'), textIn(input, 'sigilCollectionId')].filter((text) => text !== undefined)
  const mentioned = textIn(input, 'inputDescription')?.match(/[0-9a-f]{64}/gi) ?? []
  return {
    outpoint: textIn(input, 'outpoint') ?? '',
    ...(unlockingScript !== undefined && { unlockingScript }),
    unlockingScriptLength: Number.isFinite(length) ? Math.floor(length) : 0,
    opening: [...named.filter(Boolean), ...mentioned],
  }
}
