import { post, quiet } from '../request'

/** Resolves to the paths of the screen recordings that exist on this computer. */
export const checkVideoExist = async (videoPaths: string[]) =>
  (await post<{ exist?: string[] } | null>('/scheduler/video/play', { videoPaths }, quiet))?.exist ?? []
