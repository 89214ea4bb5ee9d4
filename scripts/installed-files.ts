/** For `build/installer.nsh`: a macro that does something with each entry of the packed program's folder. */
export const installedFiles = (names: readonly string[]) =>
  ['!macro eachInstalled DO', ...names.map((name) => `  !insertmacro \${DO} "${name}"`), '!macroend\n'].join(
    '\n',
  )
