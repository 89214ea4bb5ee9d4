import { post } from '../request'

/** A report with which the user complains about an answer of a language model. */
export interface Feedback {
  username: string
  /**
   * The reasons that the user has selected, as JSON text: an object that contains a list of reasons for each
   * group. The keys of this object are the Chinese names of the groups.
   */
  categories: string
  description: string
  imageIds: string[]
}

export const submitFeedback = (feedback: Feedback) => post('/api/robot/feedback/submit', feedback)
