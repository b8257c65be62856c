// Reads what a RUN class says about itself from its source text and properties. The source is never executed.
import { pick } from '#common/json.ts'
import { clipTo } from './clip.ts'

export interface RunCode {
  /** The location where the class was deployed. */
  readonly origin: string
  readonly name: string | null
  readonly symbol: string | null
  readonly decimals: number | null
  readonly emoji: string | null
  readonly title: string | null
  /** Whether the class is a token. Then each of its jigs (the objects made from it) holds an amount. */
  readonly fungible: boolean
  readonly parent: string | null
  readonly about: string | null
  readonly picture: string | null
}

/**
 * What a class says about itself. `hasFile` says whether the class's transaction carries a file. If the class names a
 * picture, that file is the picture.
 */
export function codeOf(origin: string, source: unknown, properties: unknown, hasFile: boolean): RunCode {
  const text = typeof source === 'string' ? source : ''
  const metadata = pick(properties, 'metadata')
  const symbol = clipTo(24, pick(properties, 'symbol')) ?? clipTo(24, pick(metadata, 'symbol'))
  const places = pick(properties, 'decimals')
  const decimals = typeof places === 'number' && Number.isFinite(places) ? places : null
  return {
    origin,
    name: /\bclass\s+([\w$]+)/.exec(text)?.[1] ?? null,
    symbol,
    decimals,
    emoji: clipTo(8, pick(metadata, 'emoji')) ?? clipTo(8, pick(properties, 'icon', 'emoji')),
    title: clipTo(80, pick(metadata, 'name')) ?? clipTo(80, pick(properties, 'name')),
    fungible: /\bextends\s+Token\b/.test(text) || (symbol !== null && decimals !== null),
    parent: /\bclass\s+[\w$]+\s+extends\s+([\w$]+)/.exec(text)?.[1] ?? null,
    about: clipTo(280, pick(metadata, 'description')),
    picture: hasFile && pick(metadata, 'image') ? `b://${origin.slice(0, 64)}` : null,
  }
}
