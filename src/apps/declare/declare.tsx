// ZEZ: titles that people claim, back up, crush and challenge.
import { type ReactNode, useState } from 'react'
import { openOnChain } from '#people/sites/on-chain.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { AppTop } from '#ui/frame/app-frame.tsx'
import { Columns } from '#ui/frame/columns.tsx'
import { Told } from '#ui/frame/told.tsx'
import { Icon } from '#ui/icon.tsx'
import { type News, useWork } from '#ui/use-work.ts'
import { ClaimView } from './claim/claim-view.tsx'
import { titleText } from './claims.ts'
import { DeclareForm } from './declare-form.tsx'
import { TitleView } from './title-view.tsx'
import { Titles } from './titles.tsx'
import type { Around, View } from './view.ts'
import { ZezMark } from './zez-mark.tsx'

const HOME: View = { at: 'home' }

/**
 * Holds the open view and the news of each page. `around` is rebuilt on each render with that
 * render's `page`, so a callback that an earlier page still holds keeps acting for that page, even
 * when its answer comes late.
 */
export default function Declare() {
  const [view, go] = useState<View>(HOME)
  /** The latest news of each page. Each page only shows its own. */
  const [news, setNews] = useState<Readonly<Record<string, News | null>>>({})
  // One key with three uses: it files the news, it decides in `around.go` whether a page is still
  // open, and as the `key` of `Middle` it mounts a page anew when it changes.
  const page = pageOf(view)
  const around: Around = {
    tell: (said) => setNews((all) => ({ ...all, [page]: said })),
    // Once the user is on another page, the earlier page can't open anything.
    go: (next) => go((now) => (pageOf(now) === page ? next : now)),
  }
  const told = news[page]
  const work = useWork(around.tell)

  return (
    <>
      <Top
        view={view}
        go={go}
        tools={
          <IconButton
            label="ZEZ read and counted straight from the chain"
            aria-busy={work.busy}
            onClick={() => work.run(() => openOnChain('zez', 'ZEZ', placeOnChain(view)))}
          >
            <Icon name="chain" size={20} />
          </IconButton>
        }
      />
      <Columns
        here={view.at === 'home' ? 'side' : 'middle'}
        side={<Titles open={view.at === 'title' ? view.slug : null} version={view.at} go={go} />}
        middle={<Middle key={page} view={view} around={around} />}
      />
      <Told tone={told?.tone ?? 'good'} text={told?.text} onClear={() => around.tell(null)} />
    </>
  )
}

/** The path of the same page in the version of the app that is on chain. */
function placeOnChain(view: View): string | undefined {
  // A claim or title has its own path; `home` and `declare` give undefined. The slug is encoded,
  // so `a/b` becomes `/t/a%2Fb` and stays one segment.
  if (view.at === 'claim') return `/c/${view.txid}`
  return view.at === 'title' ? `/t/${encodeURIComponent(view.slug)}` : undefined
}

/**
 * The prefix keeps kinds apart: the slug `chess` gives `title chess`, a declaration of it `declare
 * chess`. The title text of a title or claim view is left out, so different wording doesn't make
 * it another page.
 */
function pageOf(view: View): string {
  if (view.at === 'title') return `title ${view.slug}`
  if (view.at === 'claim') return `claim ${view.txid}`
  return view.at === 'declare' ? `declare ${view.title}` : 'home'
}

function Top({ view, go, tools }: { view: View; go: (view: View) => void; tools: ReactNode }) {
  if (view.at === 'home') {
    return (
      <AppTop
        tools={tools}
        mark={<ZezMark size={24} />}
        title={
          <>
            ZEZ <small>proof of work</small>
          </>
        }
      />
    )
  }
  if (view.at === 'declare') return <AppTop tools={tools} back="every title" onBack={() => go(HOME)} title="Declare" />
  const title = (
    <>
      <small>The best at</small> {titleText(view.title)}
    </>
  )
  // Only a title or a claim gets this far. A claim without a slug has no leaderboard to return to,
  // so it goes back to the list. As a constant, `slug` also stays narrowed to a string inside
  // `onBack`.
  const { slug } = view
  if (view.at === 'title' || slug === null)
    return <AppTop tools={tools} back="every title" onBack={() => go(HOME)} title={title} />
  return (
    <AppTop
      tools={tools}
      back="the leaderboard"
      onBack={() => go({ at: 'title', slug, title: view.title })}
      title={title}
    />
  )
}

function Middle({ view, around }: { view: View; around: Around }) {
  if (view.at === 'title') return <TitleView slug={view.slug} around={around} />
  if (view.at === 'claim') return <ClaimView {...view} around={around} />
  // In a wide window, the form is next to the titles from the start.
  return <DeclareForm title={view.at === 'declare' ? view.title : ''} around={around} />
}
