/** Height of the area at the top in which stars fade out, as a fraction of the whole height. */
const FADE_BAND = 0.2
const RESTART_LINE = -10

/**
 * A value of the farthest and of the nearest star, such as their speed. All other stars have values in
 * between.
 */
type Range = [farthest: number, nearest: number]

export interface StarField {
  count: number
  /** Speed in pixels per frame. */
  speed: Range
  size: Range
}

interface Area {
  width: number
  height: number
}

interface Star {
  x: number
  y: number
  speed: number
  size: number
  opacity: number
  /** Opacity of the star at its current position. */
  currentOpacity: number
}

function createStar({ speed, size }: StarField, { width }: Area, y: number): Star {
  const nearness = Math.random()
  const between = ([farthest, nearest]: Range) => farthest + (nearest - farthest) * nearness
  const opacity = between([0.6, 1.2])
  return {
    x: Math.random() * width,
    y,
    speed: between(speed),
    size: between(size),
    opacity,
    currentOpacity: opacity,
  }
}

export function createStars(field: StarField, area: Area): Star[] {
  return Array.from({ length: field.count }, () => createStar(field, area, Math.random() * area.height))
}

/** Moves a star by one frame. A star that leaves the area at the top starts again below the area. */
export function moveStarByOneFrame(star: Star, field: StarField, area: Area): void {
  star.y -= star.speed
  star.currentOpacity = star.opacity * Math.min(1, star.y / (area.height * FADE_BAND))
  if (star.y < RESTART_LINE) Object.assign(star, createStar(field, area, area.height + Math.random() * 20))
}

/** Draws rising stars on a canvas. Returns a function that stops the animation. */
export function animateStars(canvas: HTMLCanvasElement, field: StarField): () => void {
  const context = canvas.getContext('2d')
  if (!context) return () => {}
  const stars = createStars(field, canvas)
  let frame = 0

  function draw(context: CanvasRenderingContext2D): void {
    context.clearRect(0, 0, canvas.width, canvas.height)
    for (const star of stars) {
      moveStarByOneFrame(star, field, canvas)
      context.fillStyle = `rgba(255, 255, 255, ${star.currentOpacity})`
      context.beginPath()
      context.arc(star.x, star.y, star.size, 0, 2 * Math.PI)
      context.fill()
    }
    frame = requestAnimationFrame(() => draw(context))
  }

  frame = requestAnimationFrame(() => draw(context))
  return () => cancelAnimationFrame(frame)
}
