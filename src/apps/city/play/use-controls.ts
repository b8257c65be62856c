import { type RefObject, useEffect, useState } from 'react'
import type { CityView } from '../map/city-view.ts'
import { type Controls, EMPTY_HANDS } from './controls.ts'

/** The tool in hand and what is open. The map is kept in step with them. */
export function useControls(view: RefObject<CityView | null>) {
  const [controls, change] = useState<Controls>(EMPTY_HANDS)
  const { tool, overlay, selected } = controls
  useEffect(() => view.current?.setTool(tool), [view, tool])
  useEffect(() => view.current?.setOverlay(overlay), [view, overlay])
  useEffect(() => view.current?.setSelected(selected), [view, selected])
  return { controls, change }
}
