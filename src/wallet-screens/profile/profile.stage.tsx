// The screens for the profile and the names, with fixed answers from the reader.
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, sampleState } from '../../../test/samples.ts'
import NamesScreen from '../names/names-screen.tsx'
import ProfileScreen from './profile-screen.tsx'

/**
 * In seconds, like the `expires` times below.
 */
const DAY = 86_400

/**
 * Answers by a part of the URL. The first key that the URL contains wins, so a longer key must
 * stand before a shorter one that it contains.
 */
const ANSWERS: Record<string, object> = {
  '/profile-addr/': { profile: { name: 'Ann Rivers', bio: 'Writes about rivers.', flag: 'geo', display_handle: 42 } },
  '/api/owned/': { owned: [42, 77] },
  '/flags/': { earned: [{ code: 'first-light', name: 'First light' }] },
  '/api/names/owned/': {
    names: [
      { name: 'rivers.vyk', target: 'https://rivers.example', expires: Date.now() / 1000 + 200 * DAY },
      { name: 'old.vyk', target: '', expires: Date.now() / 1000 - DAY },
    ],
  },
  '/names/for/': { name: 'ann' },
  '/boards': {
    boards: [
      { slug: 'HELLO', name: 'Say hello' },
      { slug: 'RVR', name: 'Rivers', owner: IDENTITY.address },
    ],
  },
}

/**
 * Both stages call this while they render. The screen is their child and renders later, so the
 * answers are in place before it asks its first question.
 */
function prepare() {
  answerRequests(async (url) => {
    const found = Object.entries(ANSWERS).find(([path]) => url.includes(path))
    // A URL without an entry still succeeds, with an empty object.
    return Response.json(found?.[1] ?? {})
  })
  // The screens also ask `window.quenrix`, which these answers stand in for.
  fakeFacade({ wallet: { identityAddress: IDENTITY, state: sampleState() } })
}

export function Profile() {
  prepare()
  return (
    <main style={{ padding: 16, maxWidth: 560, margin: 'auto' }}>
      <ProfileScreen />
    </main>
  )
}

export function Names() {
  prepare()
  return (
    <main style={{ padding: 16, maxWidth: 560, margin: 'auto' }}>
      <NamesScreen />
    </main>
  )
}
