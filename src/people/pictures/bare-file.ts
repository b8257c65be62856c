// Takes out of any picture or video what a camera or a program wrote beside it, such as the place of somebody's home.
import type { Bytes } from '#common/bytes.ts'
import { bareHeic } from './bare-heic.ts'
import { barePhoto } from './bare-photo.ts'
import { barePng } from './bare-png.ts'
import { bareVideo } from './bare-video.ts'

/** It looks the same afterwards. Files of other kinds are returned as they are. */
export const bareFile = (file: Bytes): Bytes => barePng(bareHeic(bareVideo(barePhoto(file))))
