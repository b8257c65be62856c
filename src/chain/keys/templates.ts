// Where other wallets keep their keys below a recovery phrase. An imported phrase is tried with all these templates.
import type { Bytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { isPathPattern } from '#common/texts/path-pattern.ts'
import type { KeyEntry } from '#common/types/wallet.ts'
import { addressOf } from './address.ts'
import type { HdKey } from './bip32.ts'

export interface PathTemplate {
  id: string
  label: string
  /** "m", or steps in which {c} stands for the branch and {i} for the address index. */
  pattern: string
  branches: readonly number[]
  /** Wallets known to keep their keys there. */
  wallets: readonly string[]
  /** Set for the template under which wallets keep their ordinals. */
  ordinalBranch?: true
}

/** Some templates lead to the same keys as an earlier one. */
export const PATH_TEMPLATES: readonly PathTemplate[] = [
  {
    id: 'bip44-bsv',
    label: 'BIP44 Bitcoin SV',
    pattern: "m/44'/236'/0'/{c}/{i}",
    branches: [0, 1, 2],
    wallets: ['RelayX', 'Exodus', 'Keevo', 'Simply Cash', 'Yours Wallet'],
  },
  {
    id: 'bip44-bsv-ord',
    label: 'BIP44 Bitcoin SV (ordinals branch)',
    pattern: "m/44'/236'/1'/{c}/{i}",
    branches: [0, 1],
    wallets: ['Yours Wallet', 'Panda Wallet'],
    ordinalBranch: true,
  },
  {
    id: 'bip44-btc',
    label: 'BIP44 Bitcoin (coin type 0)',
    pattern: "m/44'/0'/0'/{c}/{i}",
    branches: [0, 1],
    wallets: ['MoneyButton', 'Centbee', 'Centi', 'ElectrumSV'],
  },
  {
    id: 'bip44-bch',
    label: 'BIP44 Bitcoin Cash (coin type 145)',
    pattern: "m/44'/145'/0'/{c}/{i}",
    branches: [0, 1],
    wallets: ['Split BCH wallets', 'Simply Cash'],
  },
  {
    id: 'bip44-bsv-acct1',
    label: 'BIP44 Bitcoin SV, account 1',
    pattern: "m/44'/236'/1'/{c}/{i}",
    branches: [0, 1],
    wallets: ['Multi-account setups'],
  },
  {
    id: 'handcash-v1',
    label: 'HandCash (original)',
    pattern: "m/0'/{c}/{i}",
    branches: [0, 1],
    wallets: ['HandCash 1.x', 'RockWallet'],
  },
  {
    id: 'yours-identity',
    label: 'Yours identity',
    pattern: "m/0'/236'/0'/{c}/{i}",
    branches: [0],
    wallets: ['Yours Wallet identity, the key Morvik and Hexrel know you by'],
  },
  { id: 'onesat-standard', label: '1Sat standard', pattern: "m/0'/0'/{i}'", branches: [0], wallets: ['1Sat wallets'] },
  {
    id: 'bare-branch',
    label: 'Bare path with branch',
    pattern: 'm/{c}/{i}',
    branches: [0, 1],
    wallets: ['Various early wallets', 'Paper wallets'],
  },
  {
    id: 'bare-flat',
    label: 'Bare flat path',
    pattern: 'm/{i}',
    branches: [0],
    wallets: ['Simple HD wallets', 'Some exchange exports'],
  },
  {
    id: 'bare-hardened',
    label: 'Bare hardened path',
    pattern: "m/{i}'",
    branches: [0],
    wallets: ['Some sCrypt tooling'],
  },
  { id: 'root', label: 'Master key itself', pattern: 'm', branches: [0], wallets: ['Direct master key use'] },
  {
    id: 'bip44-bsv-flat',
    label: 'BIP44 Bitcoin SV without change branch',
    pattern: "m/44'/236'/0'/{i}",
    branches: [0],
    wallets: ['Some Money Button era wallets'],
  },
  {
    id: 'electrum-bsv',
    label: 'ElectrumSV standard',
    pattern: "m/44'/236'/{i}'/0/0",
    branches: [0],
    wallets: ['ElectrumSV multi-account'],
  },
  {
    id: 'dotwallet',
    label: 'DotWallet',
    pattern: "m/44'/236'/0'/{c}/{i}",
    branches: [0, 1],
    wallets: ['DotWallet'],
  },
  {
    id: 'volt',
    label: 'Volt / Chainbow',
    pattern: "m/44'/236'/0'/0/{i}",
    branches: [0],
    wallets: ['Volt', 'Chainbow'],
  },
]

export const templateById = (id: string): PathTemplate | undefined =>
  PATH_TEMPLATES.find((template) => template.id === id)

/** All templates, without those that have the same pattern and branches as an earlier one. */
export function uniqueTemplates(): PathTemplate[] {
  const kept = new Map<string, PathTemplate>()
  for (const template of PATH_TEMPLATES) {
    const place = `${template.pattern}|${template.branches.join(',')}`
    if (!kept.has(place)) kept.set(place, template)
  }
  return [...kept.values()]
}

export const renderPath = ({ pattern }: PathTemplate, branch: number, index: number): string =>
  pattern === 'm' ? 'm' : pattern.replace('{c}', String(branch)).replace('{i}', String(index))

/** The key at one branch and index of a template. */
export function deriveAt(
  root: HdKey,
  template: PathTemplate,
  branch: number,
  index: number,
): { path: string; address: string; privKey: Bytes } {
  const path = renderPath(template, branch, index)
  const key = root.at(path)
  return { path, address: addressOf(key.publicKey), privKey: key.key }
}

/** The addresses of `count` indexes in a row; the root template has one address only. */
export function deriveWindow(
  root: HdKey,
  template: PathTemplate,
  branch: number,
  start: number,
  count: number,
): { path: string; address: string }[] {
  return Array.from({ length: template.pattern === 'm' ? 1 : count }, (_, i) => {
    const { path, address } = deriveAt(root, template, branch, start + i)
    return { path, address }
  })
}

/** A template from a path that the user typed. */
export function customTemplate(text: string, label = 'Custom path'): PathTemplate {
  const pattern = text.trim()
  if (!isPathPattern(pattern))
    throw new Failure(
      'invalid',
      `Not a valid derivation path: ${text}. Use digits, apostrophes for hardened levels, and {i} for the address index.`,
    )
  return {
    id: `custom:${pattern}`,
    label,
    pattern,
    branches: pattern.includes('{c}') ? [0, 1] : [0],
    wallets: ['Custom'],
  }
}

/**
 * Returns a function that tells, for a template and branch, the index after the highest one that the wallet already
 * holds.
 */
export function nextIndexFor(source: {
  keys: readonly Pick<KeyEntry, 'path'>[]
}): (template: PathTemplate, branch: number) => number {
  const known = new Map<string, number>()
  return ({ pattern }, branch) => {
    if (!pattern.includes('{i}')) return 0
    const place = `${pattern}|${branch}`
    const next = known.get(place) ?? indexAfter(source.keys, pattern.replace('{c}', String(branch)))
    known.set(place, next)
    return next
  }
}

function indexAfter(keys: readonly Pick<KeyEntry, 'path'>[], pattern: string): number {
  const [before = '', after = ''] = pattern.split('{i}')
  let next = 0
  for (const { path } of keys) {
    if (!path.startsWith(before) || !path.endsWith(after) || path.length < before.length + after.length) continue
    const index = path.slice(before.length, path.length - after.length)
    if (/^\d+$/.test(index)) next = Math.max(next, Number(index) + 1)
  }
  return next
}
