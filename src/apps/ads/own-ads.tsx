import { hosts } from '#common/hosts.ts'
import { formatBsv } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { picUrl } from '#people/pictures/references.ts'
import { Page } from '#ui/frame/app-frame.tsx'
import { Badge } from '#ui/lists/badge.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { useIdentity } from '#ui/people/use-people.ts'
import { StrangersPicture } from '#ui/pictures/strangers-picture.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import styles from './ads.module.css'
import { type Ad, readOwnAds, readStats } from './booked.ts'

const STATS_MAX = 30

export function OwnAds() {
  const ads = useRead(useIdentity(), readOwnAds)
  return (
    <Page label="Yours">
      <ReadView read={ads} shape="rows" empty="Nothing booked yet.">
        {(list) => (
          <Rows label="Your ads">
            {list.map((ad, at) => (
              <OwnAd key={ad.txid} ad={ad} counted={at < STATS_MAX} />
            ))}
          </Rows>
        )}
      </ReadView>
    </Page>
  )
}

function OwnAd({ ad, counted }: { ad: Ad; counted: boolean }) {
  const { txid, image, alt, url, slot, minutes, price, board, paid, status } = ad
  const stats = useRead(counted ? txid : null, readStats).data
  const picture = picUrl(image)
  const live = paid && status === 'live'
  return (
    <Row
      picture={
        picture ? (
          <StrangersPicture className={styles.thumb} src={picture} alt="" loading="lazy" />
        ) : (
          <i className={styles.thumb} />
        )
      }
      title={alt || url || slot}
      line={
        <>
          {slot} · {groupDigits(minutes)} min · {formatBsv(price)} BSV{board && ` · /${board}/`}
          {stats && ` · seen ${groupDigits(stats.impressions)} · pressed ${groupDigits(stats.clicks)}`}{' '}
          <Badge tone={paid ? (live ? 'good' : undefined) : 'bad'}>
            {paid ? (live ? 'Running' : status) : 'Not paid as the rate asks: it does not run'}
          </Badge>
        </>
      }
      tip="On chain"
      onPress={() => openExternalUrl(`${hosts.explorerPages}/tx/${txid}`)}
    />
  )
}
