// The small trail map of the ski game, shown over the land: how far the best skiers came, and who is on the slope now.
import { useMemo, useState } from 'react'
import { listCacheGet, listCachePut } from '#common/storage/list-cache.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { mountainSkiers } from '#games/trail/ski-board.ts'
import { SkiMountain } from '#games/trail/ski-mountain.tsx'
import { whoLabel } from '#games/trail/who.ts'
import { Icon } from '#ui/icon.tsx'
import { NARROW } from '../map/camera.ts'
import { useFacts, useLand, useStore } from '../use-land.ts'
import styles from './panels.module.css'

const FOLDED = 'velmora.skiFolded'
export function Trail() {
  const { map, own } = useLand()
  const { address } = useStore(own)
  const { skiers, onSlope } = useFacts()
  const [folded, setFolded] = useState(() => {
    const chosen = listCacheGet<string>(FOLDED)
    return chosen ? chosen === '1' : map.now().size.width <= NARROW
  })
  const shown = useMemo(() => mountainSkiers({ best: skiers, online: onSlope }), [skiers, onSlope])
  const [first] = skiers
  const fold = () => {
    listCachePut(FOLDED, folded ? '0' : '1')
    setFolded(!folded)
  }
  const furthest = first ? `furthest: ${whoLabel(first)}, ${groupDigits(first.best)}` : ''
  return (
    <section data-float aria-label="Velmora Downhill's trail map" className={styles.trail}>
      <button type="button" aria-expanded={!folded} onClick={fold}>
        <b>Downhill</b>
        <small>{folded ? furthest : 'who is furthest'}</small>
        <Icon name={folded ? 'open' : 'fold'} size={16} />
      </button>
      {!folded && (
        <>
          <div>
            <SkiMountain
              skiers={shown}
              me={address ?? undefined}
              height={140}
              onPick={({ best }) => best > 0 && map.show(best)}
            />
          </div>
          <small>Tap a flag to go to where that run ended.</small>
        </>
      )}
    </section>
  )
}
