import { languageOf } from '../../base/language'
import type { Arguments } from '../../http/arguments'
import type { ConsoleFamily } from '../family'
import { type ModelScript, streamAnswer } from './answer-stream'
import { chatAnswer } from './chat-samples'
import type { SampleAnswer } from './sample-answer'
import { optimizedQuestion, smartAnswer } from './smart-samples'

const streamedSamples: Record<string, SampleAnswer> = {
  '/api/rpa-ai-service/smart/chat/stream': smartAnswer,
  '/api/rpa-ai-service/v1/chat/completions': chatAnswer,
}

const scriptOf = (args: Arguments): ModelScript => ({
  pieces: args.value('pieces') ? args.textList('pieces') : undefined,
  pieceMs: args.optional('pieceMs') ? args.wholeNumber('pieceMs') : undefined,
  end: (['close', 'break', 'hang'] as const).find((end) => end === args.value('end')),
})

/**
 * Answers the requests to the language model. The sandbox has no such model, so it sends sample answers,
 * which are marked as samples.
 */
export const modelRequests: ConsoleFamily = ({ post, bare }) => {
  const scripts: ModelScript[] = []

  for (const [path, sample] of Object.entries(streamedSamples)) {
    bare('POST', path, (args, reply) =>
      streamAnswer(reply, sample(args, languageOf(reply.request)), scripts.shift()),
    )
  }
  post('/api/rpa-ai-service/smart/chat', (args, request) => ({
    choices: [{ message: { content: optimizedQuestion(args, languageOf(request)) } }],
  }))

  if (process.env.QUORVIX_TEST_CONTROLS) {
    post('/test/model/script', (args) => void scripts.push(scriptOf(args)))
  }
}
