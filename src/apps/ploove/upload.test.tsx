/*
 * Checks which title the upload page proposes when its draft outlives the page. The page is opened
 * twice with `cleanup` between, and the draft is changed from outside in the meantime.
 */
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { expect, onTestFinished, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { writingAt } from '#ui/controls/draft.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { UploadPage } from './upload.tsx'

const open = () => render(<UploadPage work={{ busy: false, run: async () => {} }} onDone={() => {}} />)
const choose = (label: string, name: string) =>
  fireEvent.change(screen.getByLabelText(label), { target: { files: [new File(['…'], name, { type: 'video/mp4' })] } })
const title = () => screen.getByLabelText<HTMLInputElement>('Title').value

test('a video that is chosen after a restart is not named after the one before', () => {
  fakeFacade({ wallet: { feeRate: async () => 1 } })
  // Puts the real requests back when the test ends, even if an expectation fails.
  onTestFinished(answerRequests(async () => Response.json({})))
  open()
  choose('Choose a video', 'birthday.mp4')
  // Nobody typed this title: it is the file's name without its ending.
  expect(title()).toBe('birthday')
  // Unmounts the page, but the draft is kept outside it.
  cleanup()

  // A restart brings back the texts, but not the file.
  writingAt('ploove upload', { file: null as File | null }).change({ file: null })
  open()
  choose('Choose a video', 'harbour.mp4')
  expect(title()).toBe('harbour')
})
