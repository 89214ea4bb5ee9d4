/**
 * Matches the name of a Python package, with or without extras, such as `requests[socks]`. Doesn't
 * match options, paths or addresses.
 */
export const PACKAGE_NAME = /^[a-z\d]([\w.-]*[a-z\d])?(\[[a-z\d][\w.,-]*\])?$/i

/**
 * Matches the version of a Python package, a series of versions such as `2.*`, and the empty string, which
 * means the latest version.
 */
export const PACKAGE_VERSION = /^(v?\d[\w.!+*-]*)?$/i

/**
 * While the engine is installing a Python package, it sends messages to the client. The last message contains
 * `INSTALL_DONE` if the installation has succeeded, and `INSTALL_FAILED` if it has failed.
 */
export const INSTALL_DONE = '[DONE]'
export const INSTALL_FAILED = 'stderr'
