/*
 * Chooses a banner once, reads the list of paths, and draws the chosen one until its picture
 * fails.
 */
import { useState } from 'react'
import { hosts } from '#common/hosts.ts'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { useRead } from '#ui/use-read.ts'
import styles from './image-board.module.css'
import { Banners, bannerPaths } from './posts.ts'
import { readBoardAnswer } from './say.ts'

/** Shows one of the reader's banners, picked at random; nothing if it does not load. */
export function Banner() {
  // A fraction is kept, not a position, because the length of the list is not known yet. React
  // calls Math.random for the first render only, so the banner stays the same afterwards: 0.5 with
  // five paths gives position 2.
  const [pick] = useState(Math.random)
  const [broken, setBroken] = useState(false)
  const paths = useRead('banners', async () => {
    // A failed read counts as an empty list, for which bannerPaths returns its fixed banners.
    const { banners } = await readBoardAnswer('/banners', Banners).catch(() => ({ banners: [] }))
    return bannerPaths(banners)
  })
  const path = paths.data?.[Math.floor(pick * paths.data.length)]
  if (!path || broken) return null
  return <StrangersPicture className={styles.banner} src={hosts.reader + path} alt="" onError={() => setBroken(true)} />
}
