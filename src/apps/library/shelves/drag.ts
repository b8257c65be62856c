// Dragging pieces and folders onto folders.
import { type DragEvent, useState } from 'react'
import { parseJson, pick } from '#common/json.ts'
import { listOf, readAs, text } from '#common/shape.ts'

const PIECES_DRAG_TYPE = 'application/x-quenrix-pieces'

type Dragged = { pieces: readonly string[] } | { folder: string }

export function startDrag({ dataTransfer }: DragEvent, dragged: Dragged): void {
  dataTransfer.setData(PIECES_DRAG_TYPE, JSON.stringify(dragged))
  dataTransfer.effectAllowed = 'move'
}

export interface DropActions {
  onPieces: (origins: readonly string[], folder: string | null) => void
  onFolder: (moved: string, folder: string | null) => void
}

/**
 * Returns the props for an element that puts dropped pieces and folders into `folder`. If `folder` is null, pieces
 * leave all folders, and folders go to the top.
 */
export function useDrop(folder: string | null, { onPieces, onFolder }: DropActions) {
  const [isOver, setIsOver] = useState(false)
  const takes = ({ dataTransfer }: DragEvent) => dataTransfer.types.includes(PIECES_DRAG_TYPE)
  return {
    'data-over': isOver || undefined,
    onDragOver: (event: DragEvent) => {
      if (!takes(event)) return
      event.preventDefault()
      setIsOver(true)
    },
    onDragLeave: () => setIsOver(false),
    onDrop: (event: DragEvent) => {
      setIsOver(false)
      if (!takes(event)) return
      event.preventDefault()
      const dragged = parseJson(event.dataTransfer.getData(PIECES_DRAG_TYPE))
      const moved = pick(dragged, 'folder')
      const pieces = readAs(listOf(text), pick(dragged, 'pieces')) ?? []
      if (typeof moved === 'string') {
        if (moved !== folder) onFolder(moved, folder)
      } else if (pieces.length > 0) onPieces(pieces, folder)
    },
  }
}
