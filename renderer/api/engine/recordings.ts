import { post, quiet } from '../request'

/** Answers those of the screen recordings whose files are there. */
export const checkVideoExist = async (videoPaths: string[]) =>
  (await post<{ exist?: string[] } | null>('/scheduler/video/play', { videoPaths }, quiet))?.exist ?? []
