/*
 * Runs `readFeed` against a made-up reader, whose list puts the replies before three posts, and
 * checks how many posts come back.
 */
import '../../../test/page-in-node.ts'
import { expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { readFeed } from './feed.ts'

test.each([
  ['hundreds of replies to one post do not hide the others', 500, 1_000, 3],
  ['a list that holds nothing except replies ends', 1e9, 1_000, 0],
  ['posts show though the reader refuses to give a longer list', 148, 200, 2],
])('%s', async (_, replies, most, posts) => {
  const rowAt = (n: number) => ({ txid: `${n}`.padStart(64, '0'), ...(n < replies && { reply_to: 'a' }) })
  const putBack = answerRequests(async (url) => {
    const limit = Number(new URL(url).searchParams.get('limit'))
    if (limit > most) return new Response('', { status: 400 })
    // The limit counts replies too: with 148 of them, a limit of 150 reaches only rows 148 and
    // 149, so two of the three posts show.
    return Response.json({ posts: Array.from({ length: Math.min(limit, replies + 3) }, (_, n) => rowAt(n)) })
  })
  expect(await readFeed(null, 150, 'snivvit')).toHaveLength(posts)
  putBack()
})
