import '#ui/base.css'
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { MobileShell } from '#shell/phone/mobile-shell.tsx'

const root = document.getElementById('root')
if (root)
  createRoot(root).render(
    <StrictMode>
      <MobileShell />
    </StrictMode>,
  )
