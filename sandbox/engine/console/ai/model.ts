/*
 * Connects the model's request paths to functions that create sample answers. Two paths stream
 * their answer in parts, the third returns an improved question in one piece. Tests can queue
 * settings that change how the next streamed answers are sent.
 */
import { getRequestLanguage } from '../../base/language'
import type { Arguments } from '../../http/arguments'
import type { ConsoleRequestGroup } from '../console-request-group'
import { type AnswerSettings, streamAnswer } from './stream-answer'
import { createChatAnswer } from './chat-samples'
import type { CreateSampleAnswer } from './sample-answer'
import { improveQuestion, createSmartComponentAnswer } from './smart-samples'

const streamedSamples: Record<string, CreateSampleAnswer> = {
  '/api/rpa-ai-service/smart/chat/stream': createSmartComponentAnswer,
  '/api/rpa-ai-service/v1/chat/completions': createChatAnswer,
}

/**
 * Missing settings become undefined, so the defaults apply. A `pieceMs` of "0" is a text that
 * isn't empty, so it counts and turns the delay off. An unknown `end` is ignored.
 */
const scriptOf = (args: Arguments): AnswerSettings => ({
  pieces: args.value('pieces') ? args.textList('pieces') : undefined,
  pieceMs: args.optionalText('pieceMs') ? args.wholeNumber('pieceMs') : undefined,
  end: (['close', 'break', 'hang'] as const).find((end) => end === args.value('end')),
})

/**
 * Answers the client's requests to a language model. The sandbox has no such model, so it sends sample
 * answers, which are marked as samples.
 */
export const modelRequests: ConsoleRequestGroup = ({ post, bare }) => {
  // Both streamed paths share this queue. Each streamed answer removes the oldest entry, and if
  // the queue is empty, the answer is sent normally.
  const scripts: AnswerSettings[] = []

  for (const [path, sample] of Object.entries(streamedSamples)) {
    bare('POST', path, (args, reply) =>
      streamAnswer(reply, sample(args, getRequestLanguage(reply.request)), scripts.shift()),
    )
  }
  post('/api/rpa-ai-service/smart/chat', (args, request) => ({
    choices: [{ message: { content: improveQuestion(args, getRequestLanguage(request)) } }],
  }))

  // The variable is read once, when the requests are registered. Without it, the path for tests
  // doesn't exist.
  if (process.env.QUORVIX_TEST_CONTROLS) {
    post('/test/model/script', (args) => void scripts.push(scriptOf(args)))
  }
}
