// Votes for people who were invited. On the real network, the voter's page does this itself, with nothing but their
// code; here, the server does it for the page.
import { sealChoice } from '#chain/ballots/ballot.ts'
import { blind, newTokenMessage, unblind } from '#chain/ballots/token.ts'
import { unixNow } from '#common/clock.ts'
import { Refused } from '../../../../service.ts'
import type { World } from '../../../../world.ts'
import type { PollsDesk } from './desk.ts'
import type { PollRecord } from './read-polls.ts'
import { giveInvitedToken, takeBallot } from './registrar.ts'

export async function voteByCode(
  world: World,
  desk: PollsDesk,
  poll: PollRecord,
  code: string,
  choice: number,
): Promise<{ txid: string }> {
  const options = poll.spec.options as string[]
  // Look before the token is given: an invitation gets only one.
  if (!Object.hasOwn(options, choice)) throw new Refused(400, { error: 'That is not one of the answers.' })
  const offer = giveInvitedToken(desk, poll, { code }) as { R: string; registrarPk: string; nonce: string }
  const tokenMsg = newTokenMessage()
  const blinded = blind(offer.R, offer.registrarPk, tokenMsg)
  const answer = giveInvitedToken(desk, poll, { code, c: blinded.challenge, nonce: offer.nonce }) as { s: string }
  return takeBallot(world, desk, poll, {
    p: 'morvik-vote',
    poll: poll.txid,
    mode: 'encrypted',
    v: 1,
    tokenMsg,
    token: unblind(blinded, answer.s),
    ...sealChoice(poll.txid, String(poll.spec.tallyKey), options.length, choice),
    t: unixNow(),
    app: 'vote',
  })
}

/** The polls page, as plain as it can be. */
export const PAGE = `<!doctype html>
<html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>Pravel</title>
<style>body{font:17px/1.5 system-ui;max-width:32em;margin:2em auto;padding:0 1em}label{display:block;padding:.4em 0}</style>
<main><p>Open this page by an election's link.</p></main>
<script type="module">
const [poll, code] = location.hash.slice(1).split('/')
const main = document.querySelector('main')
const say = (text) => { const p = document.createElement('p'); p.textContent = text; p.setAttribute('role', 'status'); main.append(p) }
if (poll) {
  const { question, options = [], error } = await (await fetch('api/poll/' + poll)).json()
  main.replaceChildren()
  const title = main.appendChild(document.createElement('h1'))
  title.textContent = question ?? error
  const form = main.appendChild(document.createElement('form'))
  options.forEach((option, at) => {
    const label = form.appendChild(document.createElement('label'))
    const input = Object.assign(document.createElement('input'), { type: 'radio', name: 'choice', value: at, required: true })
    label.append(input, ' ', option)
  })
  if (code) {
    form.appendChild(document.createElement('button')).textContent = 'Vote'
    form.onsubmit = async (event) => {
      event.preventDefault()
      const choice = Number(new FormData(form).get('choice'))
      const answer = await fetch('api/poll/' + poll + '/invited', { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify({ code, choice }) })
      const { error } = await answer.json()
      say(error ?? 'Your ballot is in.')
    }
  }
}
</script></html>`
