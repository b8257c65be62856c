import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createServer } from 'vite'

/** Serves the checkout on a free port, with its own cache, because several may run at the same time. */
export async function serveCheckout() {
  const cacheDir = await mkdtemp(join(tmpdir(), 'quenrix-look-'))
  const server = await createServer({
    cacheDir,
    logLevel: 'error',
    // Otherwise it also looks for packages in every built copy of the app, and fails if one of those is removed in the
    // meantime.
    optimizeDeps: { entries: ['index.html', 'test/stage/index.html'] },
    server: { port: 0, hmr: false, watch: null, preTransformRequests: false },
  })
  await server.listen()
  return {
    address: server.resolvedUrls?.local[0]?.replace(/\/$/, '') ?? '',
    stop: async () => {
      await server.close()
      await rm(cacheDir, { recursive: true, force: true })
    },
  }
}
