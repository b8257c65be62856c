// Shows the text-mode display over a sample desktop: ?phone for the phone's layout, ?boot to see the boot screen at
// every load.
import { useEffect } from 'react'
import { isRetroModeOn, setRetroMode } from './mode.ts'
import { RetroBar } from './retro-bar.tsx'
import { RetroDisplay } from './retro-display.tsx'
import { RetroExit } from './retro-exit.tsx'
import { retroWindowCode } from './texts.ts'

/**
 * Read once, when the module loads. Only the presence of a name counts, so `?phone=0` also gives
 * the phone's layout.
 */
const wanted = new URLSearchParams(location.search)
const isPhone = wanted.has('phone')

/**
 * Library has the highest `z`, 3, so it is drawn as the front window. Notes is put away: it gets
 * no section on the desktop, but keeps its button on the taskbar and is still passed to the
 * display.
 */
const WINDOWS = [
  { id: 1, title: 'Market', z: 2, min: false, max: false, w: 560, h: 300, x: 330, y: 60 },
  { id: 2, title: 'Library', z: 3, min: false, max: false, w: 520, h: 280, x: 560, y: 150 },
  { id: 3, title: 'Notes of the whole town', z: 1, min: true, max: false, w: 480, h: 320, x: 0, y: 0 },
]

export function Retro() {
  // React runs the effects of children first, so `RetroDisplay` is already listening when this one
  // switches the mode on. That order matters: its `isBooting` starts as false and becomes true
  // only through the listener.
  useEffect(() => {
    // Without `?boot`, a mode that is already on is left alone, and the display then appears
    // without its boot screen.
    if (wanted.has('boot') || !isRetroModeOn()) setRetroMode(true)
    // Leaving the stage switches the mode off, even if it was on before.
    return () => setRetroMode(false)
  }, [])
  const wins = isPhone ? [] : WINDOWS
  // For the phone the list is empty and this is -Infinity, which does no harm because no window is
  // left to compare with it.
  const front = Math.max(...wins.map(({ z }) => z))
  return (
    <div data-retro="desktop" style={{ position: 'relative', minHeight: '100dvh', overflow: 'hidden' }}>
      <div style={{ display: 'grid', gap: 24, width: isPhone ? 'auto' : 130, padding: 16 }}>
        {['Browser', 'Wallet', 'Library'].map((name) => (
          <button
            type="button"
            key={name}
            data-retro="icon"
            style={{ display: 'grid', gap: 8, justifyItems: 'center' }}
          >
            <span data-retro="glyph" style={{ padding: 8 }}>
              <svg viewBox="0 0 16 16" aria-hidden="true">
                <path d="M2 3h12v10H2zM2 6h12" fill="none" stroke="currentColor" strokeWidth="2" />
              </svg>
            </span>
            <span data-retro="label">{name}</span>
          </button>
        ))}
      </div>
      {wins
        .filter(({ min }) => !min)
        .map(({ id, title, z, w, h, x, y }) => (
          <section
            key={id}
            data-retro={z === front ? 'front' : 'window'}
            style={{ position: 'absolute', left: x, top: y, width: w, height: h, zIndex: z }}
          >
            <RetroBar title={title} code={retroWindowCode(id)} onClose={() => {}} />
            <h2>What you hold</h2>
            <p>Three pieces, one of them new.</p>
            <button type="button">Show it</button> <button type="button">Later</button>
          </section>
        ))}
      <div
        data-retro="taskbar"
        style={{ position: 'absolute', inset: 'auto 0 0', display: 'flex', gap: 16, height: 34, alignItems: 'center' }}
      >
        <button type="button" data-retro="start" aria-label="All apps">
          <i>▲</i>
        </button>
        <input aria-label="Search" placeholder="every app" style={{ width: 180 }} />
        {wins.map(({ id, title, z }) => (
          <button type="button" key={id} aria-pressed={z === front}>
            {title.slice(0, 8)}
          </button>
        ))}
        <RetroExit label="EXIT" title="Leave Drummet SV" />
      </div>
      <RetroDisplay wins={wins} phone={isPhone} />
    </div>
  )
}
