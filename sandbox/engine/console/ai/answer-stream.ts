import { PassThrough } from 'node:stream'
import { setTimeout as sleep } from 'node:timers/promises'
import { chunk } from 'es-toolkit'
import type { FastifyReply } from 'fastify'

const PIECE_LENGTH = 12
const PIECE_MS = 15

/** What a test wants of the next answer. */
export interface ModelScript {
  /** In place of the sample. */
  pieces?: string[]
  /** The time before each piece. */
  pieceMs?: number
  /** In place of "[DONE]", the stream closes, breaks, or stays open. */
  end?: 'close' | 'break' | 'hang'
}

const piecesOf = (text: string) => chunk([...text], PIECE_LENGTH).map((letters) => letters.join(''))

async function write(output: PassThrough, pieces: string[], { pieceMs = PIECE_MS, end }: ModelScript) {
  for (const content of pieces) {
    if (pieceMs) await sleep(pieceMs)
    if (output.destroyed) return
    output.write(`data: ${JSON.stringify({ choices: [{ delta: { content } }] })}\n\n`)
  }
  if (end === 'break') setTimeout(() => output.destroy(new Error('Broken on request')), PIECE_MS)
  else if (end !== 'hang') output.end(end === 'close' ? '' : 'data: [DONE]\n\n')
}

/** Sends a text piece by piece, as a model does. */
export function streamAnswer(reply: FastifyReply, text: string, script: ModelScript = {}): FastifyReply {
  const output = new PassThrough()
  // The headers only leave with the first bytes.
  output.write(':\n\n')
  void write(output, script.pieces ?? piecesOf(text), script)
  return reply.type('text/event-stream').header('Cache-Control', 'no-cache').send(output)
}
