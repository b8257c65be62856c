/*
 * Runs the job a message names and posts back its result.
 */
import { type Asked, runJob } from './jobs.ts'

self.onmessage = ({ data }: MessageEvent<Asked>) => self.postMessage(runJob(data))
