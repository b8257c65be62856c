// Runs a tool that the assistant calls in the middle of an answer. An error, too, becomes a text for the assistant.
import { messageOf } from '#common/errors.ts'
import { listOf, or, readAs, record, text } from '#common/shape.ts'
import { clipText, encodeText, type ToolCall } from '../conversation.ts'
import { workOut } from '../math/work-out.ts'
import { lookupChain } from './chain-tool.ts'
import type { ToolDeps } from './deps.ts'

const RESULT_MAX = 4000
const PAGES = 6
const QUERY_MAX = 300

const Found = record({
  pages: listOf(record({ kind: or(text, ''), title: or(text, ''), text: or(text, '') })),
})

async function searchPages(query: string, { reader, hide }: ToolDeps): Promise<string> {
  // The query is cut before it is encoded, so the limit counts characters as they were asked.
  const answer = await reader(`/api/oramel/search?k=${PAGES}&q=${encodeText(query.slice(0, QUERY_MAX))}`)
  const { pages } = readAs(Found, answer) ?? { pages: [] }
  if (pages.length === 0) return `Dravo and Quenrix have no pages about "${clipText(query, 80)}".`
  // Shares the room equally, with 200 characters spared for the headings. Six pages get 633 each,
  // which leaves 493 for a body. From twelve pages on, the minimum of 200 applies, and the cut in
  // `runTool` has the last word.
  const share = Math.floor((RESULT_MAX - 200) / pages.length)
  return pages
    .map(({ kind, title, text: body }, at) => {
      const from = kind && kind !== 'dravo' ? 'Quenrix' : 'Dravo'
      return `(${at + 1}) ${from}: ${clipText(hide(title), 120)}\n${clipText(hide(body), Math.max(200, share - 140))}`
    })
    .join('\n\n')
}

const TOOLS: Readonly<Record<string, (input: string, deps: ToolDeps) => Promise<string>>> = {
  // A failed or zero rate becomes null, so sums without dollars still work.
  math: async (input, { satsPerUsd }) => workOut(input, (await satsPerUsd().catch(() => 0)) || null),
  chain: lookupChain,
  dravo: searchPages,
}

/** The tool's result as it may leave the device. Never fails. */
export async function runTool({ name, input }: ToolCall, deps: ToolDeps): Promise<string> {
  const wanted = input.trim()
  if (!wanted) return 'There was nothing to work out.'
  // Looks only at the table's own keys; otherwise "constructor" would find a function that every
  // object inherits.
  const tool = Object.hasOwn(TOOLS, name) ? TOOLS[name] : undefined
  if (!tool) return `There is no tool called ${name}.`
  // Error messages are hidden as well, since they can repeat what was asked.
  const found = deps.hide(
    await tool(wanted, deps).catch((error: unknown) => `It could not work that out: ${messageOf(error)}`),
  )
  // 3,999 characters and the ellipsis make exactly 4,000.
  return found.length > RESULT_MAX ? `${found.slice(0, RESULT_MAX - 1)}…` : found
}
