import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { extname, join, normalize } from 'node:path'
import type { Hosts } from '#common/hosts.ts'
import type { Answer } from './http.ts'

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.wasm': 'application/wasm',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.mp3': 'audio/mpeg',
  '.ogg': 'audio/ogg',
  '.webm': 'video/webm',
  '.glb': 'model/gltf-binary',
  '.txt': 'text/plain; charset=utf-8',
}

/** Serves the built app, and `/hosts.json`, which tells it where this caller can reach the local services. */
export function appPages(folder: string | Promise<string>, hostsAt: (hostname: string) => Partial<Hosts>): Answer {
  return async (request) => {
    const { pathname, hostname } = new URL(request.url)
    if (pathname === '/hosts.json')
      return Response.json(hostsAt(hostname), {
        // Pages in frames without an origin read it, too.
        headers: { 'cache-control': 'no-store', 'access-control-allow-origin': '*' },
      })
    // The path cannot leave the folder: `URL` has resolved its dots, and `normalize` resolves those that only decoding
    // reveals.
    const path = normalize(decodeURIComponent(pathname.endsWith('/') ? `${pathname}index.html` : pathname))
    const body = await readFile(join(await folder, path)).catch(() => null)
    if (!body) return new Response('Not Found', { status: 404 })
    const etag = `"${createHash('sha1').update(body).digest('base64url')}"`
    const headers = {
      etag,
      // The README asks every server that shows the app to browsers for this.
      'content-security-policy': "frame-ancestors 'self'",
      'content-type': TYPES[extname(path)] ?? 'application/octet-stream',
      // The names of the files in assets/ change with their content.
      'cache-control': path.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache',
    }
    if (request.headers.get('if-none-match') === etag) return new Response(null, { status: 304, headers })
    return new Response(body, { headers })
  }
}
