/** Whether this computer can show windows. A Linux server, for example, usually can't. */
export const hasDisplay =
  process.platform !== 'linux' || !!(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)
