// npm start: the app with its local network.
process.argv.splice(2, 0, 'network/start.ts')
await import('./run.mjs')
