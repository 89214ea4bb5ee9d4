import { post } from '../request'

/** A report with which the user complains about an answer of a language model. */
export interface Feedback {
  username: string
  /**
   * The selected reasons as JSON text: an object with the Chinese name of each group of reasons, and the keys
   * of the selected reasons in this group.
   */
  categories: string
  description: string
  imageIds: string[]
}

export const submitFeedback = (feedback: Feedback) => post('/api/robot/feedback/submit', feedback)
