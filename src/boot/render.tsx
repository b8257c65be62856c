import '#ui/base.css'
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { MobileShell } from '#shell/phone/mobile-shell.tsx'
import { keepFocus } from '#ui/keep-focus.ts'

const root = document.getElementById('root')
if (root) {
  keepFocus(root)
  createRoot(root).render(
    <StrictMode>
      <MobileShell />
    </StrictMode>,
  )
}
