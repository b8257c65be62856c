// Invitations as files: a list to mail from, and cards to print and cut.
import { create } from 'qrcode'
import { normCode } from '#chain/ballots/invitations.ts'
import { toBase64, utf8 } from '#common/bytes.ts'
import { counted } from '#common/texts/numbers.ts'
import { votePage } from '../data/poll.ts'

/** How many cards one file may hold. With more QR codes in one file, browsers could not print it. */
export const SHEET_MAX = 1000
const CELL = 3

export const inviteLink = (poll: string, code: string): string => `${votePage()}#${poll}/${normCode(code)}`

export const invitationsCsv = (poll: string, codes: readonly string[]): string =>
  `code,link\n${codes.map((code) => `${code},${inviteLink(poll, code)}\n`).join('')}`

const ENTITIES: Readonly<Record<string, string>> = { '&': 'amp', '<': 'lt', '>': 'gt', '"': 'quot', "'": '#39' }
const escaped = (text: string): string => text.replace(/[&<>"']/g, (sign) => `&${ENTITIES[sign]};`)

function qrOf(text: string): string {
  const { size, data } = create(text, { errorCorrectionLevel: 'M' }).modules
  let path = ''
  data.forEach((dark, at) => {
    if (dark) path += `M${(at % size) * CELL} ${Math.floor(at / size) * CELL}h${CELL}v${CELL}h-${CELL}z`
  })
  const side = size * CELL
  return `<svg width="96" height="96" viewBox="0 0 ${side} ${side}" shape-rendering="crispEdges"><path d="${path}"/></svg>`
}

const STYLE = `
body { margin: 24px; color: #000; background: #fff; font: 14px/1.4 system-ui, sans-serif }
main { display: grid; grid-template-columns: 1fr 1fr }
article { display: flex; gap: 14px; padding: 14px; border: 1px dashed #888; break-inside: avoid }
svg { flex: none }
p { margin: 0 } small, b, code { display: block } b { font-size: 16px }
code { margin: 6px 0; font: bold 15px ui-monospace, monospace }
@media print { header { display: none } body { margin: 0 } }`

/** A page of cards, two in a row. Pass at most `SHEET_MAX` codes. */
export function invitationSheet(
  poll: string,
  { codes, question, org }: { codes: readonly string[]; question: string; org?: string },
): string {
  const page = escaped(votePage().replace(/^https?:\/\//, ''))
  const cards = codes.map(
    (code) => `<article>${qrOf(inviteLink(poll, code))}<p><small>${escaped(org || 'Your invitation to vote')}</small>
<b>${escaped(question)}</b>Scan with your phone's camera, or go to <u>${page}</u> and open your link.
<code>${escaped(code)}</code>One vote. Keep it to yourself: whoever has this code can use it.</p></article>`,
  )
  return `<!doctype html>
<html lang="en"><meta charset="utf-8"><title>Invitations: ${escaped(question)}</title><style>${STYLE}</style>
<header><h1>${counted(codes.length, 'invitation')}</h1><p>Print, cut along the lines, and hand out one each. Every code votes once.</p></header>
<main>${cards.join('\n')}</main></html>
`
}

/** Saves a text as a file. A phone asks the user where to put it. */
export const saveText = async (name: string, text: string): Promise<void> => {
  await window.quenrix.app.saveFile({ name, base64: toBase64(utf8(text)) })
}
