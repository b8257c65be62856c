import { readFileSync } from 'node:fs'
import { BaseSequencer, type TestSpecification } from 'vitest/node'

/**
 * Keeps test files of the same project and environment together: only from one such file to the next does a worker keep
 * the packages it has loaded. Files that load everything again take longest, so they go first.
 */
export class AlikeTogether extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const rankOf = ({ project: { name, config }, moduleId }: TestSpecification) => {
      const [environment] = /@vitest-environment \S+/.exec(readFileSync(moduleId, 'utf8').slice(0, 200)) ?? ['']
      return `${config.isolate ? 0 : 1} ${name} ${environment}`
    }
    const ranks = new Map(files.map((file) => [file, rankOf(file)]))
    const rank = (file: TestSpecification) => ranks.get(file) ?? ''
    return (await super.sort(files)).sort((one, other) => rank(one).localeCompare(rank(other)))
  }
}

/** Begins with the files that take a minute or more: if one of them began last, all others would wait for it. */
export class LongFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const isLong = ({ moduleId }: TestSpecification) => LONG.some((name) => moduleId.endsWith(`/${name}.test.ts`))
    return (await super.sort(files)).sort((one, other) => Number(isLong(other)) - Number(isLong(one)))
  }
}
const LONG = [
  ...['apps', 'screens', 'ravid', 'casino-arcade', 'player-library', 'ground', 'pieces', 'maze', 'silent', 'halls'],
  ...['ads', 'city-raid', 'meeting'],
]
