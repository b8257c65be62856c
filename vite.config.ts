import react from '@vitejs/plugin-react'
import { defineConfig, type Plugin } from 'vite'
import { alonePages } from './scripts/alone-pages.ts'
import { loadBudget } from './scripts/load-budget.ts'
import { lockAhead } from './scripts/lock-ahead.ts'
import { moreLicenses } from './scripts/more-licenses.ts'
import { OLDEST_BROWSERS } from './scripts/oldest-browsers.ts'
import { plainScript } from './scripts/plain-script.ts'
import { scriptText } from './scripts/script-text.ts'
import { stages } from './scripts/stages.ts'

/** The page's policy forbids inline scripts; the development server's own reload script is one, so it drops the policy there. */
const policyOnlyWhenBuilt: Plugin = {
  name: 'policy-only-when-built',
  apply: 'serve',
  transformIndexHtml: (html) => html.replace(/<meta\s+http-equiv="Content-Security-Policy"[^>]*>/, ''),
}

export default defineConfig(({ mode }) => ({
  plugins: [
    react(),
    policyOnlyWhenBuilt,
    scriptText(),
    alonePages(),
    plainScript('src/boot/binary-fetch.ts', 'binary-fetch'),
    loadBudget(),
    lockAhead(),
    moreLicenses(),
  ],
  // The phone's web view opens the page from a folder.
  base: './',
  // `npm run dev` plays on the network of a running `npm start`.
  server: mode === 'localnet' ? { proxy: { '/hosts.json': 'http://127.0.0.1:4700' } } : {},
  build: {
    outDir: mode === 'localnet' ? 'dist-localnet' : 'dist',
    target: OLDEST_BROWSERS,
    chunkSizeWarningLimit: 1500,
    reportCompressedSize: false,
    // Of the packages inside: most may only be handed on together with theirs.
    license: { fileName: 'licenses.md' },
    rolldownOptions: {
      output: { codeSplitting: { groups: stages() } },
      // A module may load on demand in one place, even if others bring it along: that is meant.
      checks: { ineffectiveDynamicImport: false },
    },
  },
  worker: { format: 'es' as const },
}))
