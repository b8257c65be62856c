// Finds out whether the user is one of the founders, who may pick the featured apps and have a few apps of their own.
import { useEffect, useState } from 'react'
import { listen } from '#common/events.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { checkFeaturer } from '#ui/icons/featured-apps.ts'
import { changeLayout } from '../home/home.ts'
import { addToHome } from '../home/layout/layout.ts'

/** The apps that are put on a founder's home screen once, each with the key under which the device notes that. */
const FOUNDERS_ICONS = [
  ['founders', 'quenrix.desktop.founders.v1'],
  ['houses', 'quenrix.desktop.houses.v1'],
] as const

function putFoundersIcons(): void {
  for (const [id, key] of FOUNDERS_ICONS) {
    if (readStored(key) === '1') continue
    writeStored(key, '1')
    changeLayout((layout) => addToHome(layout, id))
  }
}

/** Whether the user may pick the featured apps; false until the network has said so. */
export function useIsFeaturer(): boolean {
  const [isFeaturer, setFeaturer] = useState(false)
  useEffect(() => {
    let checks = 0
    const check = async () => {
      const mine = ++checks
      const yes = await checkFeaturer()
      if (mine !== checks) return
      setFeaturer(yes)
      if (yes) putFoundersIcons()
    }
    void check()
    const stop = listen('quenrix:signer', () => void check())
    return () => {
      checks = -1
      stop()
    }
  }, [])
  return isFeaturer
}
