import type { Server } from 'node:http'
import { type WebSocket, WebSocketServer } from 'ws'
import type { Faults } from './service.ts'

/** Path after the service's name → what happens on a socket opened there. */
export type Sockets = Record<string, (socket: WebSocket, faults: Faults) => void>

/**
 * Lets the server take web sockets. `opened` returns what to do with a socket, or null to hang up. Returns a function
 * that closes them all.
 */
export function takeSockets(
  server: Server,
  opened: (path: string) => ((socket: WebSocket) => void) | null,
): () => void {
  const sockets = new WebSocketServer({ noServer: true })
  server.on('upgrade', (request, stream, head) => {
    const open = opened(request.url ?? '')
    if (open) sockets.handleUpgrade(request, stream, head, open)
    else stream.destroy()
  })
  return () => {
    for (const socket of sockets.clients) socket.terminate()
  }
}
