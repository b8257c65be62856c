// Drawings in an answer: pictures, pages, and scripts that build a scene.
import { chunksOf } from './chunks.ts'
import { type Convo, encodeText, type Turn } from './conversation.ts'
import { restoreAnswer } from './details/stand-ins.ts'

export type DrawingKind = 'svg' | 'html' | 'blender'

export interface Drawing {
  kind: DrawingKind
  code: string
}

const IS_SVG = /^\s*(?:<\?xml[^>]*\?>\s*)?<svg[\s>]/i
const BUILDS_SCENE = /^\s*(?:import|from)\s+bpy\b/m

/** Returns the drawing that a fenced block contains, or null. */
export function detectDrawing(language: string, body: string): Drawing | null {
  const code = body.trim()
  const lang = language.toLowerCase()
  if (!code) return null
  if (lang === 'svg' || (['xml', 'html', ''].includes(lang) && IS_SVG.test(code))) return { kind: 'svg', code }
  if (lang === 'html') return { kind: 'html', code }
  if (lang === 'blender' || (['python', 'py'].includes(lang) && BUILDS_SCENE.test(code)))
    return { kind: 'blender', code }
  return null
}

/** A drawing in an answer. Its `code` contains the user's real details. */
interface AnswerDrawing extends Drawing {
  /**
   * The same code with stand-ins in place of the real details. Only run this one: even a page in a sandbox can leak
   * what it knows, for example in the name of a server that it looks up.
   */
  arrived: string
}

/** The finished drawings of an answer, in order. */
const extractDrawings = (answer: string, swaps: Convo['swaps']): AnswerDrawing[] =>
  chunksOf(answer).flatMap(({ fence }) => {
    const drawing = fence?.closed && detectDrawing(fence.language, restoreAnswer(fence.body, swaps))
    return drawing ? { ...drawing, arrived: fence.body.trim() } : []
  })

/** A drawing of a conversation, with the question that asked for it. */
export interface DrawingItem extends AnswerDrawing {
  asked: string
  /** Which turn of the conversation has the drawing. */
  turn: number
}

/** The drawings that were found in each turn. A turn object is never changed: each new word creates a new one. */
const known = new WeakMap<Turn, { swaps: Convo['swaps']; drawings: AnswerDrawing[] }>()

export function drawingsIn(turn: Turn, swaps: Convo['swaps']): AnswerDrawing[] {
  if (!turn.a.includes('```')) return []
  const before = known.get(turn)
  if (before?.swaps === swaps) return before.drawings
  const drawings = extractDrawings(turn.a, swaps)
  known.set(turn, { swaps, drawings })
  return drawings
}

export const drawingsOf = ({ said, swaps }: Pick<Convo, 'said' | 'swaps'>): DrawingItem[] =>
  said.flatMap((turn, at) => drawingsIn(turn, swaps).map((drawing) => ({ ...drawing, asked: turn.q, turn: at })))

const ENDINGS = { svg: '.svg', blender: '.py', html: '.html' }

/** "What's a kite?!" → "what-s-a-kite.svg". */
export const drawingFileName = (asked: string, { kind }: Drawing): string =>
  (asked
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, 40) || 'oramel-drawing') + ENDINGS[kind]

function* svgTags(code: string): Generator<string> {
  let end = 0
  for (const { index } of code.matchAll(/<svg\b/gi)) {
    if (index < end) continue
    end = code.indexOf('>', index) + 1
    if (end === 0) return
    yield code.slice(index, end)
  }
}

export function svgDataUrl(code: string): string {
  const isNamed = [...svgTags(code)].some((tag) => /\sxmlns\s*=/i.test(tag))
  const whole = isNamed ? code : code.replace(/<svg\b/i, '<svg xmlns="http://www.w3.org/2000/svg"')
  return `data:image/svg+xml;charset=utf-8,${encodeText(whole)}`
}

/**
 * Width divided by height; null if the picture doesn't say, or if one side is at least 20 times as long as the other.
 */
export function svgAspect(code: string): number | null {
  const tag = [...svgTags(code)][0] ?? ''
  const attribute = (name: string) => new RegExp(`\\s${name}\\s*=\\s*["']([^"']*)["']`, 'i').exec(tag)?.[1] ?? ''
  const box = attribute('viewBox')
    .trim()
    .split(/[\s,]+/)
    .map(Number)
  const side = (name: string) => Number(/^\s*([\d.]+)\s*(?:px)?\s*$/.exec(attribute(name))?.[1])
  const [width = 0, height = 0] = box.length === 4 ? box.slice(2) : [side('width'), side('height')]
  const ratio = width / height
  return ratio > 0.05 && ratio < 20 ? ratio : null
}
