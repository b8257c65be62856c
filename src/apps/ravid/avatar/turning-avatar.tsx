/*
 * Ties a 3D mirror to the life of a React element. Mounting opens the mirror inside the div and
 * unmounting ends it; in between, new props are passed to the same mirror instead of opening
 * another. Dragging reaches it directly, without a render.
 */
import { useEffect, useEffectEvent, useRef } from 'react'
import type { PoseState } from '#games/avatars/pose/mover.ts'
import type { AvatarLook } from '#games/looks/avatar-look.ts'
import { type Mirror, openMirror } from './studio.ts'

interface TurningAvatarProps {
  readonly look: AvatarLook
  readonly pose?: PoseState
  /** Whether to show only the head and shoulders. */
  readonly isClose?: boolean
  readonly className?: string
}

/**
 * A shared constant, so the default pose doesn't count as a change at each render.
 */
const STANDS: PoseState = { anim: 'stand' }

/** An avatar that turns by itself, or under a finger. */
export function TurningAvatar({ look, pose = STANDS, isClose = false, className }: TurningAvatarProps) {
  const place = useRef<HTMLDivElement>(null)
  const mirror = useRef<Mirror>(null)
  // Reads the current look without making it a dependency, so a new look doesn't reopen the
  // renderer.
  const open = useEffectEvent((element: HTMLElement) => openMirror(element, look))
  useEffect(() => {
    mirror.current = place.current && open(place.current)
    return () => mirror.current?.end()
  }, [])
  // Must stand after the effect that opens the mirror, because effects run in order.
  useEffect(() => mirror.current?.show(look, pose, isClose), [look, pose, isClose])
  return (
    <div
      ref={place}
      role="img"
      aria-label="Your avatar, turning"
      className={className}
      style={{ touchAction: 'pan-y' }}
      onPointerDown={({ currentTarget, pointerId }) => currentTarget.setPointerCapture(pointerId)}
      onPointerMove={({ currentTarget, pointerId, movementX }) => {
        if (currentTarget.hasPointerCapture(pointerId)) mirror.current?.turn(movementX)
      }}
    />
  )
}
