const WIDTH = 128
const HEIGHT = 72
const FRAMES = 16
const FRAMES_A_SECOND = 4
const FRAME_BYTES = WIDTH * HEIGHT * 3

/** Colours of the background and of the progress bar, in the order of the AVI format: blue, green, red. */
const BACKGROUND = [250, 244, 244]
const BAR = [255, 111, 114]

function numbers(...values: number[]): Buffer {
  const bytes = Buffer.alloc(values.length * 4)
  values.forEach((value, index) => bytes.writeUInt32LE(value, index * 4))
  return bytes
}

function chunk(name: string, ...parts: (Buffer | string)[]): Buffer {
  const content = Buffer.concat(parts.map((part) => Buffer.from(part)))
  return Buffer.concat([Buffer.from(name), numbers(content.length), content])
}

function picture(progress: number): Buffer {
  const pixels = Buffer.alloc(FRAME_BYTES, Buffer.from(BACKGROUND))
  for (let row = HEIGHT / 2 - 4; row < HEIGHT / 2 + 4; row++) {
    pixels.fill(Buffer.from(BAR), row * WIDTH * 3, (row + progress) * WIDTH * 3)
  }
  return pixels
}

/**
 * Returns an AVI file that shows a progress bar. The frames aren't compressed, so that no video encoder is
 * needed.
 */
export function sampleVideo(): Buffer {
  const frames = Array.from({ length: FRAMES }, (_, index) => chunk('00db', picture((index + 1) / FRAMES)))
  const onePlaneOf24Bits = 1 + (24 << 16)
  const stream = chunk(
    'LIST',
    'strl',
    chunk('strh', 'vidsDIB ', numbers(0, 0, 0, 1, FRAMES_A_SECOND, 0, FRAMES, FRAME_BYTES, 0, 0, 0, 0)),
    chunk('strf', numbers(40, WIDTH, HEIGHT, onePlaneOf24Bits, 0, FRAME_BYTES, 0, 0, 0, 0)),
  )
  const header = numbers(1e6 / FRAMES_A_SECOND, 0, 0, 0, FRAMES, 0, 1, FRAME_BYTES, WIDTH, HEIGHT, 0, 0, 0, 0)
  return chunk(
    'RIFF',
    'AVI ',
    chunk('LIST', 'hdrl', chunk('avih', header), stream),
    chunk('LIST', 'movi', ...frames),
  )
}
