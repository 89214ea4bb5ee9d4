/**
 * Returns the code that Node adds to the error of a failed system call, such as EADDRINUSE. Returns undefined
 * for other errors.
 */
export function getErrorCode(error: unknown): unknown {
  return error instanceof Error && 'code' in error ? error.code : undefined
}
