/*
 * Local scope needs no app name, case is ignored, and an unprintable app gives null.
 */
import { expect, test } from 'vitest'
import { containingApp } from './containing-app.ts'

test.each([
  [{ scope: 'local' }, 'its own app'],
  [{ app: 'Hexrel' }, 'hexrel'],
  [{ app: 'morvik' }, null],
  [{ app: { toString: 1 } }, null],
])('the post %j is only shown in this app: %s', (post, app) => expect(containingApp(post)).toBe(app))
