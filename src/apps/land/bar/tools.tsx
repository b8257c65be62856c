// Buttons in the map's bar: they open lists of plots and players, claim free plots, and draw missing deed cards.
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { withoutCard } from '../deeds/own-deeds.ts'
import { useFacts, useLand, useStore } from '../use-land.ts'

export type Panel = 'claim' | 'sales' | 'mine' | 'players'

interface ToolsProps {
  readonly panel: Panel | null
  readonly onPanel: (panel: Panel | null) => void
}

export function Tools({ panel, onPanel }: ToolsProps) {
  const { data, own, founding } = useLand()
  const { layers, listings, runners } = useFacts()
  const { deeds, isFounder } = useStore(own)
  const { run } = useStore(founding)
  const bare = withoutCard(deeds)
  const toggle = (one: Panel) => onPanel(panel === one ? null : one)
  const players = layers.skarn && runners.length > 0 ? ` (${groupDigits(runners.length)})` : ''
  const showPlayers = () => {
    if (layers.skarn) return toggle('players')
    data.toggle('skarn')
    onPanel('players')
  }
  return (
    <>
      {isFounder && (
        <Pill
          title="Found many free plots at once, free for the founders' seats"
          pressed={panel === 'claim'}
          disabled={run?.running}
          onClick={() => toggle('claim')}
        >
          Claim free plots
        </Pill>
      )}
      {listings.length > 0 && (
        <Pill title="Every plot for sale, cheapest first" pressed={panel === 'sales'} onClick={() => toggle('sales')}>
          For sale ({groupDigits(listings.length)})
        </Pill>
      )}
      {deeds.size > 0 && (
        <Pill
          title="Your plots: list many for sale at once, or take them all back"
          pressed={panel === 'mine'}
          onClick={() => toggle('mine')}
        >
          My plots ({groupDigits(deeds.size)})
        </Pill>
      )}
      <Pill
        title="Infinity Skarn: every player, where they are and how far they have gone, and where each last fell"
        pressed={panel === 'players'}
        onClick={showPlayers}
      >
        Players{players}
      </Pill>
      {bare.length > 0 && (
        <Pill
          title="Inscribe the cards of your deeds that have none yet, fifty to a transaction, several at once"
          disabled={run?.running}
          onClick={() => void founding.drawCards(bare)}
        >
          Draw {counted(bare.length, 'deed card')}
        </Pill>
      )}
    </>
  )
}
