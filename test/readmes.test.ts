// Newcomers begin by copying code from a README, so whatever it imports from the project has to be there.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'

const SOURCE = join(import.meta.dirname, '../src')
const IMPORT = /^import \{([^}]+)\} from '#([^']+)'$/gm

const readmes = readdirSync(SOURCE, { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('README.md'))

test('everything that the examples in READMEs import exists', () => {
  const missing: string[] = []
  for (const readme of readmes)
    for (const [, names = '', file = ''] of readFileSync(join(SOURCE, readme), 'utf8').matchAll(IMPORT)) {
      const code = readFileSync(join(SOURCE, file), 'utf8')
      for (const name of names.split(',').map((one) => one.replace(/\btype\b/, '').trim()))
        if (!new RegExp(`^export (async )?(const|function|type|interface|class) ${name}\\b`, 'm').test(code))
          missing.push(`${readme}: ${name} of ${file}`)
    }
  expect(missing).toEqual([])
})
