import { post } from '../request'

/** A user's report on what a model has generated. */
export interface Feedback {
  username: string
  /** JSON: the ticked keys under the Chinese names of their groups. */
  categories: string
  description: string
  imageIds: string[]
}

export const submitFeedback = (feedback: Feedback) => post('/api/robot/feedback/submit', feedback)
