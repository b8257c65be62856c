// Groups RUN tokens, so that each kind has one row in the list.
import { groupDigits } from '#common/texts/numbers.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import type { RunToken } from '#common/types/facade-wallet.ts'

const ABOUT_MAX = 120

/** Groups the tokens by their origin, or by their app if the origin is unknown. The largest group comes first. */
export function runGroups(tokens: readonly RunToken[]): RunToken[][] {
  const groups = new Map<string, RunToken[]>()
  for (const token of tokens) {
    const kind = token.origin ?? `?${token.app}`
    groups.set(kind, [...(groups.get(kind) ?? []), token])
  }
  return [...groups.values()].sort((a, b) => b.length - a.length)
}

export const runTitle = ({ title, className, symbol }: RunToken): string => {
  const called = title || className || 'A RUN token'
  return symbol && symbol !== called ? `${called} · ${symbol}` : called
}

export function runLine(group: readonly RunToken[]): string {
  const [first] = group
  if (!first) return ''
  const { fungible, app, about } = first
  const kind = fungible ? 'a token' : group.length === 1 ? 'one of a kind' : 'collectibles'
  const said = about && about.length > ABOUT_MAX ? `${about.slice(0, ABOUT_MAX - 2)}…` : about
  return [kind, app && `from ${app}`, said].filter(Boolean).join(' · ')
}

export function runAmount(group: readonly RunToken[]): string {
  const [first] = group
  if (!first?.fungible) return groupDigits(group.length)
  const amounts = group.map(({ amount }) => amount)
  if (amounts.includes(null)) return `${groupDigits(group.length)} held`
  const sum = amounts.reduce<number>((total, amount) => total + (amount ?? 0), 0)
  return formatTokenAmount(sum, first.decimals ?? 0)
}
