/** A name as package indexes know it, perhaps with extras: `requests[socks]`. No option, path or address. */
export const PACKAGE_NAME = /^[a-z\d]([\w.-]*[a-z\d])?(\[[a-z\d][\w.,-]*\])?$/i

/** One version or a series of them (`2.*`); empty for the latest. */
export const PACKAGE_VERSION = /^(v?\d[\w.!+*-]*)?$/i

/** An install stream ends with a message that holds one of these. */
export const INSTALL_DONE = '[DONE]'
export const INSTALL_FAILED = 'stderr'
