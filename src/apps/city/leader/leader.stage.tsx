// The leader's button in the city's top bar with its card, and at the bottom the leader as nations show them. ?wide=1
// shows a wide screen, and ?who=mayor a mayor whose city has no people yet.
import { useState } from 'react'
import type { HeadOfState } from '#games/nations/head.ts'
import { HeadBlock } from './head-stats.tsx'
import { HeadOfStateCard, LeaderButton, type LeaderInfo } from './leader.tsx'

const wanted = new URLSearchParams(location.search)
const isWide = wanted.has('wide')
const isMayor = wanted.get('who') === 'mayor'

const head: HeadOfState = {
  title: 'governor',
  popularity: 71,
  power: 214,
  treasury: 61_940,
  troops: 84,
  next: { title: 'president', cities: 6, people: 50_000 },
  raids: { won: 3, lost: 1, held: 5, fell: 0 },
}
const leader: LeaderInfo = {
  picture: null,
  title: isMayor ? 'mayor' : 'governor',
  who: '#203 Lena',
  nation: isMayor ? null : 'Juniper Union',
  head: isMayor ? null : head,
}
const parts = [
  { what: 'police, fire, doctors, schools and parks nearby', d: 9 },
  { what: 'traffic', d: -6 },
  { what: 'plenty to do', d: 5 },
  { what: 'crime', d: -3 },
  { what: 'taxes at only 8%', d: 2 },
  { what: 'fires this year', d: -1 },
]

export function CityLeader() {
  const [open, setOpen] = useState(true)
  const city = { leader, city: 'Juniper Crossing', approval: isMayor ? 50 : 72 }
  return (
    <div style={{ position: 'relative', height: '100vh', background: '#33502c' }}>
      <LeaderButton {...city} phone={!isWide} open={open} onToggle={() => setOpen(!open)} />
      {open && (
        <HeadOfStateCard
          {...city}
          parts={isMayor ? [] : parts}
          left={isWide ? 8 : undefined}
          onClose={() => setOpen(false)}
        />
      )}
      <div style={{ position: 'absolute', bottom: 0, padding: 16, background: 'var(--raised)', width: '100%' }}>
        <HeadBlock picture={null} who="#203 Lena" head={head} nation="Juniper Union" />
      </div>
    </div>
  )
}
