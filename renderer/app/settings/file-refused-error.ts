/** The engine has answered, but with no file. There may be none, or it can't read the file now. */
export class FileRefusedError extends Error {}
