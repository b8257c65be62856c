import '#ui/base.css'
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { loadAhead } from '#facade/lazily.ts'
import { loadEngine } from '#facade/vault/load-engine.ts'
import { MobileShell } from '#shell/phone/mobile-shell.tsx'
import { applyLook } from '#ui/look/apply-look.ts'
import { loadLook } from '#ui/look/look.ts'
import { leaveKeysToInputMethod } from '#ui/page/input-method.ts'
import { keepFocus } from '#ui/page/keep-focus.ts'
import { keepScale } from '#ui/page/keep-scale.ts'
import { guardSecondTaps } from '#ui/page/second-tap.ts'
import { steadySliders } from '#ui/page/steady-sliders.ts'
import { wheelSideways } from '#ui/page/wheel-sideways.ts'

// Sets the app's look before anything is drawn. Otherwise, the colours would change under the user's eyes.
applyLook(loadLook())

const loadRest = () => loadAhead([loadEngine])

const root = document.getElementById('root')
if (root) {
  // Tells `not-started.ts` that the app has started.
  root.dataset.started = ''
  keepFocus(root)
  keepScale()
  guardSecondTaps()
  leaveKeysToInputMethod()
  steadySliders()
  wheelSideways(root)
  createRoot(root).render(
    <StrictMode>
      <MobileShell loadEngine={loadEngine} onShown={loadRest} />
    </StrictMode>,
  )
}
