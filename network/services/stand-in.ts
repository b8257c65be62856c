// The pages that stand in for sites of the real network. They look alike, and each says what it stands for.
import { readFileSync } from 'node:fs'

interface StandIn {
  title: string
  /** What people find there on the real network, as the end of a sentence. */
  about: string
  /** HTML for what can be done here anyway. */
  body?: string
}

/** The sleeping Vyk, which is in every empty place of the app. */
function asleep(): string {
  const vyk = readFileSync(new URL('../../public/brand/vyk-asleep.svg', import.meta.url), 'base64')
  return `<img src="data:image/svg+xml;base64,${vyk}" alt="" height="48">`
}

const STYLE = `
  * { box-sizing: border-box }
  body { display: flex; min-height: 100vh; margin: 0; padding: 32px 16px; background: #17121f; color: #efeaf6; font: 16px/1.5 system-ui, sans-serif }
  main { display: grid; gap: 12px; width: 100%; max-width: 30rem; margin: auto }
  h1 { margin: 0; font-size: 32px; letter-spacing: -.03em; line-height: 1.1 }
  h2 { margin: 16px 0 0; font-size: 17px }
  p { margin: 0; color: #b3a9c1 }
  a { color: #c3a6f4 }
  code { overflow-wrap: anywhere; font: 14px/1.5 ui-monospace, monospace }
  ul { display: grid; gap: 8px; margin: 0; padding: 0; list-style: none }
  li { display: flex; gap: 12px; justify-content: space-between; padding: 10px 12px; border-radius: 10px; background: #211a2c }
  li b { flex: none; font-weight: 600; font-variant-numeric: tabular-nums }
  form { display: grid; gap: 12px; margin-top: 12px }
  label { display: grid; gap: 4px }
  input, button { min-height: 48px; padding: 0 14px; border: 0; border-radius: 10px; background: #2b2238; color: inherit; font: inherit }
  button { background: #a984e8; color: #17121f; font-weight: 600 }`

export const standInPage = ({ title, about, body }: StandIn): Response =>
  new Response(
    `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<link rel="icon" href="data:,">
<title>${title}</title>
<style>${STYLE}</style>
<main>
${body ? '' : asleep()}
<h1>${title}</h1>
<p>On the real network this opens ${about}. This is the local network${body ? '.' : ': only the door stands here.'}</p>
${body ?? ''}
</main>
`,
    { headers: { 'content-type': 'text/html; charset=utf-8' } },
  )
