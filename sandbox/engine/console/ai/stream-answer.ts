import { PassThrough } from 'node:stream'
import { setTimeout as sleep } from 'node:timers/promises'
import { chunk } from 'es-toolkit'
import type { FastifyReply } from 'fastify'

const PIECE_LENGTH = 12
const PIECE_MS = 15

/** Tests use these settings to simulate a slow, incomplete or failing answer of the language model. */
export interface AnswerSettings {
  /** The text to send instead of the sample answer, divided into parts. */
  pieces?: string[]
  /** The delay before each part of the answer, in milliseconds. */
  pieceMs?: number
  /**
   * Simulates an answer without the regular end, "[DONE]": the connection is closed, fails or remains open.
   */
  end?: 'close' | 'break' | 'hang'
}

const piecesOf = (text: string) => chunk([...text], PIECE_LENGTH).map((letters) => letters.join(''))

async function write(output: PassThrough, pieces: string[], { pieceMs = PIECE_MS, end }: AnswerSettings) {
  for (const content of pieces) {
    if (pieceMs) await sleep(pieceMs)
    if (output.destroyed) return
    output.write(`data: ${JSON.stringify({ choices: [{ delta: { content } }] })}\n\n`)
  }
  if (end === 'break') setTimeout(() => output.destroy(new Error('Broken on request')), PIECE_MS)
  else if (end !== 'hang') output.end(end === 'close' ? '' : 'data: [DONE]\n\n')
}

/** Sends a text in small parts, as a language model does. */
export function streamAnswer(reply: FastifyReply, text: string, script: AnswerSettings = {}): FastifyReply {
  const output = new PassThrough()
  // An event stream may contain comments, which the client ignores. Send an empty comment immediately.
  // Otherwise, the response headers would only be sent together with the first part of the answer.
  output.write(':\n\n')
  void write(output, script.pieces ?? piecesOf(text), script)
  return reply.type('text/event-stream').header('Cache-Control', 'no-cache').send(output)
}
