// Velmora: a map of land with one district for every block of the chain.
import { useEffect, useState } from 'react'
import type { At } from '#common/open-app.ts'
import { BulkListDialog } from '#pieces/bulk/bulk-list-dialog.tsx'
import { useCalledNames, useSigner } from '#ui/people/use-people.ts'
import { useAt } from '#ui/use-at.ts'
import { Bar } from './bar/bar.tsx'
import { MapKey } from './bar/map-key.tsx'
import { Said } from './bar/said.tsx'
import { type Panel, Tools } from './bar/tools.tsx'
import { ZoomKeys } from './bar/zoom-keys.tsx'
import { OpenDistrict } from './card/open-district.tsx'
import { PriceQuestion, QueueNotice } from './deeds/questions.tsx'
import { RunOutcome, RunProgress } from './deeds/run-notice.tsx'
import styles from './land.module.css'
import { NARROW } from './map/camera.ts'
import { HoverTip } from './map/hover-tip.tsx'
import { MapCanvas } from './map/map-canvas.tsx'
import { MyPlotsPanel } from './market/my-plots-panel.tsx'
import { SalesPanel } from './market/sales-panel.tsx'
import { CITY_GOES } from './market/sell-control.tsx'
import { openLand } from './open-land.ts'
import { ClaimPanel } from './panels/claim-panel.tsx'
import { PlayersPanel } from './panels/players-panel.tsx'
import { PriceStepNotice } from './panels/price-step-notice.tsx'
import { Trail } from './panels/trail.tsx'
import { type Land, LandContext, useLand, useStore } from './use-land.ts'

export default function LandApp({ at = null }: { at?: At | null }) {
  const [land, setLand] = useState<Land | null>(null)
  useEffect(() => {
    const opened = openLand()
    setLand(opened.land)
    return opened.leave
  }, [])
  return (
    land && (
      <LandContext value={land}>
        <LandScreen at={at} />
      </LandContext>
    )
  )
}

function LandScreen({ at }: { at: At | null }) {
  const { data, map, own, founding, market } = useLand()
  const facts = useStore(data)
  const state = useStore(map)
  const { run } = useStore(founding)
  const { listing } = useStore(market)
  useCalledNames()
  const address = useSigner()?.address ?? null
  const [panel, setPanel] = useState<Panel | null>(null)
  /**
   * How often the app was opened at a district. Each time, the district's card is created again, because only a new
   * card moves the map if it covers the district.
   */
  const [sent, setSent] = useState(0)

  useEffect(() => {
    data.setAddress(address)
    own.setAddress(address)
  }, [data, own, address])
  useEffect(() => data.showPlayers(panel === 'players'), [data, panel])

  const close = () => setPanel(null)
  useAt(at, (height) => {
    // Close the panel and the card, which could cover the district.
    close()
    founding.endStep()
    data.closeDistrict()
    setSent((times) => times + 1)
    map.goTo(Number(height))
  })
  const show = (height: number) => {
    if (state.size.width <= NARROW) close()
    map.show(height)
  }
  const outcome = run && !run.running ? run : null
  const isCovered = outcome !== null || panel !== null || facts.open !== null
  return (
    <div className={styles.land} data-open={isCovered ? '' : undefined}>
      <MapCanvas map={map} isAbove={state.hasAbove && facts.look === 'sat'} />
      <HoverTip facts={facts} state={state} />
      <Bar data={data} map={map} facts={facts} state={state}>
        <Tools panel={panel} onPanel={setPanel} />
      </Bar>
      <div className={styles.news}>
        <Said text={facts.message} onClear={() => data.say(null)} />
        {run?.running ? <RunProgress run={run} /> : <QueueNotice />}
        {facts.layers.ski && facts.skiers.length > 0 && !isCovered && <Trail />}
      </div>
      <ZoomKeys map={map} isWorld={state.isWorld} />
      <MapKey facts={facts} state={state} />
      {outcome && <RunOutcome run={outcome} />}
      {!outcome && panel === 'claim' && <ClaimPanel onClose={close} />}
      {!outcome && panel === 'sales' && <SalesPanel onClose={close} />}
      {!outcome && panel === 'mine' && <MyPlotsPanel onClose={close} onShow={show} />}
      {!outcome && panel === 'players' && <PlayersPanel onClose={close} onShow={show} />}
      {!outcome && !panel && facts.open && <OpenDistrict key={`${facts.open.height} ${sent}`} district={facts.open} />}
      <PriceQuestion />
      <PriceStepNotice />
      {listing && (
        <BulkListDialog
          picked={listing}
          warning={<p className="quiet">{CITY_GOES}</p>}
          onClose={() => market.closeMany()}
          onState={() => {}}
          onDone={(listed) => market.adopt(listed)}
        />
      )}
    </div>
  )
}
