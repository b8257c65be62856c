// The market's orders that are in dispute.
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { Card } from '#ui/lists/card.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { disputeTitle, readDisputes } from './holders.ts'

/**
 * Lets `ReadView` handle the states of the read and draws one card for each dispute in the list.
 * The text falls back from `why` to `reason` and then to fixed words; because of `||`, an empty
 * `why` counts as missing, just like an absent one.
 */
export default function Disputes() {
  const disputes = useRead('disputes', readDisputes)
  return (
    <>
      <AppTop title="Disputes" />
      <Page>
        <ReadView read={disputes} shape="rows" empty="No disputes. Every order is going smoothly.">
          {(list) =>
            list.map((dispute, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes while it is shown.
              <Card key={at}>
                <h2>{disputeTitle(dispute)}</h2>
                <p>{dispute.why || dispute.reason || 'no reason given'}</p>
              </Card>
            ))
          }
        </ReadView>
      </Page>
    </>
  )
}
