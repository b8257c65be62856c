// Remembers whether the panel of a button is open. The panel closes when the user presses Escape, the back key, or
// anything outside.
import { type RefObject, useEffect, useRef, useState } from 'react'
import { useBackKey } from '#ui/page/use-back-key.ts'

interface Tray {
  open: boolean
  setOpen: (open: boolean) => void
  /** The element around the button and its panel. */
  whole: RefObject<HTMLDivElement | null>
}

export function useTray(): Tray {
  const [open, setOpen] = useState(false)
  const whole = useRef<HTMLDivElement>(null)
  useBackKey(open, () => setOpen(false))
  useEffect(() => {
    if (!open) return
    const closeOutside = ({ target }: MouseEvent) => {
      if (target instanceof Node && !whole.current?.contains(target)) setOpen(false)
    }
    const closeByKey = ({ key }: KeyboardEvent) => key === 'Escape' && setOpen(false)
    document.addEventListener('mousedown', closeOutside)
    document.addEventListener('keydown', closeByKey)
    return () => {
      document.removeEventListener('mousedown', closeOutside)
      document.removeEventListener('keydown', closeByKey)
    }
  }, [open])
  return { open, setOpen, whole }
}
