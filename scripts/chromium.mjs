import { spawnSync } from 'node:child_process'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

const onPath = () =>
  NAMES.map((name) => spawnSync('sh', ['-c', `command -v ${name}`], { encoding: 'utf8' }).stdout?.trim()).find(Boolean)

/**
 * Returns where Chromium is: what the setting CHROMIUM says, or what is on the PATH. If neither has it, root gets it
 * installed with apt-get.
 */
export function findChromium() {
  const found = process.env.CHROMIUM || onPath()
  if (found) return found
  if (process.getuid?.() === 0 && spawnSync('sh', ['-c', 'command -v apt-get']).status === 0) {
    console.log('Installing Chromium …')
    spawnSync('sh', ['-c', 'apt-get update -qq && apt-get install -y -qq chromium'], {
      stdio: ['ignore', 'ignore', 'inherit'],
    })
    const installed = onPath()
    if (installed) return installed
  }
  console.error('The tests need Chromium: install it, or name it in the setting CHROMIUM.')
  process.exit(1)
}
