import { resolve } from 'node:path'
import { normalizePath, type Rolldown } from 'vite'

type Group = NonNullable<Exclude<Rolldown.OutputOptions['codeSplitting'], boolean | undefined>['groups']>[number]
type Context = Parameters<Exclude<Group['name'], string>>[1]

/**
 * These files do their work as soon as they load, so they must not load early with others: they keep files of their
 * own.
 */
const WORKING: readonly string[] = ['src/boot/start.ts', 'src/boot/render.tsx']

/** The tables in these files load modules on demand. Those are needed soon, so they belong to the stage, too. */
const SCREENS = 'src/shell/phone/screens.ts'
const MEMBERS = [
  'src/facade/frame.ts',
  'src/facade/wallet/members.ts',
  'src/facade/wallet/assets/members.ts',
  'src/facade/services/members.ts',
]
const TABLES: readonly string[] = [SCREENS, ...MEMBERS]

/** The stages that a user goes through one after the other, with the files that load in each. */
const STAGES: Readonly<Record<string, readonly string[]>> = {
  start: ['src/boot/start.ts'],
  lock: ['src/boot/render.tsx', 'src/facade/vault/status.ts'],
  splash: ['src/shell/phone/splash/boot-splash.tsx'],
  vault: ['src/facade/vault/operations.ts'],
  words: ['src/wallet-screens/phrase/phrase-check.ts'],
  wallet: ['src/facade/vault/engine.ts', 'src/facade/wallet/reading.ts', 'src/facade/wallet/paying.ts'],
  shell: ['src/shell/phone/open-shell.tsx'],
  members: MEMBERS,
  screens: [SCREENS],
}

/** The folders with small parts that apps share. */
const PARTS = /[\\/]src[\\/](common|reader|people|ui)[\\/].*\.(tsx?|css)$/

/**
 * Puts everything that a stage needs, and that no earlier one has loaded, into one file. Left to itself, the bundler
 * cuts by who shares what, and a phone would load well over a hundred scraps. Every app keeps files of its own, and so
 * does anything that brings along a package or a table of data that no stage needs.
 */
export function stages(): Group[] {
  const needed = new Map<string, ReadonlySet<string>>()
  const neededFor = (stage: string, context: Context) => {
    const all = needed.get(stage) ?? neededBy(STAGES[stage] ?? [], context)
    needed.set(stage, all)
    return all
  }
  const names = Object.keys(STAGES)
  const isLight = (id: string, context: Context) =>
    [...withImports([id], context)].every(
      (one) => PARTS.test(one) || names.some((stage) => neededFor(stage, context).has(one)),
    )
  return [
    ...names.map((stage, at) => ({
      debugName: stage,
      priority: names.length - at,
      name: (id: string, context: Context) => (neededFor(stage, context).has(id) ? stage : null),
    })),
    {
      debugName: 'parts',
      test: PARTS,
      minShareCount: 2,
      name: (id, context) => (isLight(id, context) ? 'parts' : null),
    },
  ]
}

/** These modules, or what their tables load, with everything that those import. */
function neededBy(begin: readonly string[], context: Context): ReadonlySet<string> {
  const infoOf = (id: string) => context.getModuleInfo(id)
  const ids = begin.flatMap((path) => {
    const id = normalizePath(resolve(path))
    if (TABLES.includes(path)) return infoOf(id)?.dynamicallyImportedIds ?? []
    return WORKING.includes(path) ? (infoOf(id)?.importedIds ?? []) : [id]
  })
  return withImports(ids, context)
}

function withImports(ids: readonly string[], context: Context): Set<string> {
  const all = new Set<string>()
  const add = (id: string) => {
    if (all.has(id)) return
    all.add(id)
    context.getModuleInfo(id)?.importedIds.forEach(add)
  }
  ids.forEach(add)
  return all
}
