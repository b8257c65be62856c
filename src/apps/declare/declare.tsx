// ZEZ: titles that people claim, back up, crush and challenge.
import { useState } from 'react'
import { AppTop } from '#ui/frame/app-frame.tsx'
import { Columns } from '#ui/frame/columns.tsx'
import { Told } from '#ui/frame/told.tsx'
import { ClaimView } from './claim/claim-view.tsx'
import { titleText } from './claims.ts'
import { DeclareForm } from './declare-form.tsx'
import { TitleView } from './title-view.tsx'
import { Titles } from './titles.tsx'
import type { Around, News, View } from './use-work.ts'
import { ZezMark } from './zez-mark.tsx'

const HOME: View = { at: 'home' }

export default function Declare() {
  const [view, go] = useState<View>(HOME)
  const [news, setNews] = useState<(News & { on: string }) | null>(null)
  // What a page says late is dropped when another one stands there.
  const page = pageOf(view)
  const around: Around = {
    tell: (said) => setNews(said && { ...said, on: page }),
    go: (next) => go((now) => (pageOf(now) === page ? next : now)),
  }
  const told = news?.on === page ? news : null

  return (
    <>
      <Top view={view} go={go} />
      <Columns
        here={view.at === 'home' ? 'side' : 'middle'}
        side={<Titles open={view.at === 'title' ? view.slug : null} go={go} />}
        middle={<Middle key={page} view={view} around={around} />}
      />
      <Told tone={told?.tone ?? 'good'} text={told?.text} onClear={() => setNews(null)} />
    </>
  )
}

function pageOf(view: View): string {
  if (view.at === 'title') return `title ${view.slug}`
  if (view.at === 'claim') return `claim ${view.txid}`
  return view.at === 'declare' ? `declare ${view.title}` : 'home'
}

function Top({ view, go }: { view: View; go: (view: View) => void }) {
  if (view.at === 'home') {
    return (
      <AppTop
        mark={<ZezMark size={24} />}
        title={
          <>
            ZEZ <small>proof of work</small>
          </>
        }
      />
    )
  }
  if (view.at === 'declare') return <AppTop back="every title" onBack={() => go(HOME)} title="Declare" />
  const title = (
    <>
      <small>The best at</small> {titleText(view.title)}
    </>
  )
  const { slug } = view
  if (view.at === 'title' || slug === null) return <AppTop back="every title" onBack={() => go(HOME)} title={title} />
  return <AppTop back="the leaderboard" onBack={() => go({ at: 'title', slug, title: view.title })} title={title} />
}

function Middle({ view, around }: { view: View; around: Around }) {
  if (view.at === 'title') return <TitleView slug={view.slug} around={around} />
  if (view.at === 'claim') return <ClaimView {...view} around={around} />
  // In a wide window the form stands beside the titles from the start.
  return <DeclareForm title={view.at === 'declare' ? view.title : ''} around={around} />
}
