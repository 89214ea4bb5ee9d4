import { post } from '../request'

/** A report with which the user complains about an answer of a language model. */
export interface Feedback {
  username: string
  /**
   * The reasons why the user complains, as JSON text: an object with a list of the selected reasons for each
   * group of reasons. The keys of this object are the Chinese names of the groups.
   */
  categories: string
  description: string
  imageIds: string[]
}

export const submitFeedback = (feedback: Feedback) => post('/api/robot/feedback/submit', feedback)
