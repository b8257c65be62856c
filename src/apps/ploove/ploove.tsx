// Tazzlevid: videos that people put on chain, for watching and talking about.
import { useState } from 'react'
import { later } from '#common/clock.ts'
import { useHeldMedia } from '#pieces/media/use-held-media.ts'
import { Button } from '#ui/controls/button.tsx'
import { Empty } from '#ui/empty.tsx'
import { AppTop, Page } from '#ui/frame/app-frame.tsx'
import { Tabs } from '#ui/frame/tabs.tsx'
import { Told } from '#ui/frame/told.tsx'
import { Icon } from '#ui/icon.tsx'
import { useCalledNames } from '#ui/people/use-people.ts'
import { ReadView } from '#ui/read-view.tsx'
import { NoPieces } from '#ui/reading/no-pieces.tsx'
import { useRead } from '#ui/use-read.ts'
import { useToldWork } from '#ui/use-work.ts'
import styles from './ploove.module.css'
import { UploadPage } from './upload.tsx'
import { VideoList, VideosComing } from './video-list.tsx'
import { readVideos, type Video, videosHeld } from './videos.ts'
import { Watch } from './watch.tsx'

/** How long the network takes to list a post. */
const SHOWN_MS = 4000

/**
 * Holds the state of three pages: the home lists, one watched video and the upload form. Only `go`
 * switches between them. Both lists draw on the same feed: `told` fills New directly, and
 * `videosHeld` uses it to give titles and posts to the videos in the wallet.
 */
export default function Ploove({ walletName }: { walletName: string }) {
  useCalledNames()
  const [tab, setTab] = useState<'new' | 'yours'>('new')
  // At most one of `watched` and `uploads` is set, because `go` sets both together and its callers
  // ask for one at a time. With neither set, the home page shows.
  const [watched, setWatched] = useState<Video | null>(null)
  const [uploads, setUploads] = useState(false)
  const [version, setVersion] = useState(0)
  // `tell` and `news` stay here for the message at the bottom. The rest goes to both pages as one
  // `work`, so `busy` also reaches the back button.
  const { tell, news, ...work } = useToldWork()
  // The text changes after a new post and whenever a video is opened or left, for example from "0
  // here" to "0 away".
  const told = useRead('videos', readVideos, { version: `${version} ${watched ? 'away' : 'here'}` })
  const held = useHeldMedia()
  // Until the feed has been read, an empty list stands in for it, and held videos go by the names
  // from the wallet.
  const yours = videosHeld(held.data, told.data ?? [])

  // Shows the message at once, but raises the version only after the wait, when the feed can be
  // expected to have the post. The update takes the current number, so two posts within four
  // seconds both count.
  const written = (text: string) => {
    tell({ tone: 'good', text })
    later(SHOWN_MS, () => setVersion((now) => now + 1))
  }
  /** Goes to another page, and clears the message of the page before. */
  const go = (video: Video | null, isUpload = false) => {
    tell(null)
    setWatched(video)
    setUploads(isUpload)
  }
  const leave = () => go(null)
  const startUpload = () => go(null, true)
  const upload = (
    <Button kind="main" onClick={startUpload}>
      Upload
    </Button>
  )
  // Undefined until the wallet's media are there. It serves below both as the empty state and as
  // the content, because a wallet can hold other media and still have no video.
  const noneHeld = held.data && (
    <NoPieces
      wallet={held.data}
      title="You have no videos yet"
      text="Videos you upload are yours to keep, send or sell."
      action={upload}
    />
  )
  // The home page is only hidden, not removed, so its lists stay mounted while another page is
  // open. The way back is missing while work is running, which keeps the user on the upload page
  // until it ends.
  const isHome = !watched && !uploads
  return (
    <>
      <AppTop
        title={uploads ? 'Upload a video' : 'Tazzlevid'}
        {...(!isHome && !work.busy && { onBack: leave, back: 'All videos' })}
      />
      <div className={styles.home} hidden={!isHome}>
        <div className={styles.bar}>
          <Tabs
            label="Which videos"
            options={{
              new: 'New',
              yours: <>Yours {yours.length > 0 && <small>{yours.length}</small>}</>,
            }}
            value={tab}
            onChange={setTab}
          />
          <Button kind="quiet" icon={<Icon name="add" size={16} />} onClick={startUpload}>
            Upload
          </Button>
        </div>
        <Page label={tab === 'new' ? 'New videos' : 'Your videos'}>
          {tab === 'yours' ? (
            held.state === 'loading' ? (
              <VideosComing />
            ) : yours.length > 0 ? (
              <VideoList videos={yours} onOpen={go} />
            ) : (
              <ReadView read={held} empty={noneHeld}>
                {() => noneHeld}
              </ReadView>
            )
          ) : told.state === 'loading' ? (
            <VideosComing />
          ) : (
            <ReadView
              read={told}
              empty={<Empty title="No videos yet" text="The first one could be yours." action={upload} />}
            >
              {(videos) => <VideoList videos={videos} onOpen={go} />}
            </ReadView>
          )}
        </Page>
      </div>
      {watched && (
        <Watch
          key={watched.origin}
          video={watched}
          isOwn={yours.some(({ origin }) => origin === watched.origin)}
          version={version}
          walletName={walletName}
          work={work}
          onWritten={written}
          onAnnounced={(text) => {
            // Leaving must come first: `go` clears the message, so the other order would wipe out
            // the news at once.
            leave()
            written(text)
          }}
        />
      )}
      {uploads && (
        <UploadPage
          work={work}
          onDone={() => {
            // This takes the upload page away; the message has to follow it here too.
            leave()
            written('Your video is on chain. It appears here once the network has it.')
          }}
        />
      )}
      <Told {...news} />
    </>
  )
}
