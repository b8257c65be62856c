import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

const onPath = () =>
  NAMES.map((name) => spawnSync('sh', ['-c', `command -v ${name}`], { encoding: 'utf8' }).stdout?.trim()).find(Boolean)

/** Macs and Windows don't put browsers on the PATH. Each Windows has Edge, which is Chromium, too. */
const { PROGRAMFILES, 'PROGRAMFILES(X86)': OLDER, LOCALAPPDATA } = process.env
const PLACES = [
  ...['Google Chrome', 'Chromium', 'Microsoft Edge'].map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`),
  ...['Google/Chrome/Application/chrome.exe', 'Microsoft/Edge/Application/msedge.exe'].flatMap((file) =>
    [PROGRAMFILES, OLDER, LOCALAPPDATA].map((folder) => `${folder}/${file}`),
  ),
]

/**
 * Returns where Chromium is: what the setting CHROMIUM says, what is on the PATH, or what lies where Macs and Windows
 * keep it. If there is none, root gets it installed with apt-get.
 */
export function findChromium() {
  const found = process.env.CHROMIUM || onPath() || PLACES.find(existsSync)
  if (found) return found
  if (process.getuid?.() === 0 && spawnSync('sh', ['-c', 'command -v apt-get']).status === 0) {
    console.log('Installing Chromium …')
    spawnSync('sh', ['-c', 'apt-get update -qq && apt-get install -y -qq chromium'], {
      stdio: ['ignore', 'ignore', 'inherit'],
    })
    const installed = onPath()
    if (installed) return installed
  }
  console.error(
    'This needs Chromium, Chrome or Edge: install one, or put its path into the environment variable CHROMIUM.',
  )
  process.exit(1)
}
