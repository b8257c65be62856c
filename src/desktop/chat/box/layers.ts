// Lets the Escape key and the phone's back key first close what covers the chat's messages.
import { useEffect, useEffectEvent } from 'react'

const layers: (() => void)[] = []

/**
 * While the component is shown, Escape and the back key call `close` instead of closing the chat. If several such
 * components are shown, only the latest one is closed.
 */
export function useLayer(close: () => void): void {
  const onClose = useEffectEvent(close)
  useEffect(() => {
    const layer = () => onClose()
    layers.push(layer)
    return () => void layers.splice(layers.indexOf(layer), 1)
  }, [])
}

/** Closes the layer on top. Returns false if there is none. */
export function closeTopLayer(): boolean {
  const close = layers.at(-1)
  close?.()
  return close !== undefined
}
