/** The code that Node gives a failed system call, such as EADDRINUSE. */
export function errorCode(error: unknown): unknown {
  return error instanceof Error && 'code' in error ? error.code : undefined
}
