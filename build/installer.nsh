# By default, electron-builder installs directly into the chosen folder if its path contains the program's
# name, and later deletes this folder with everything in it. But users may have chosen a folder with files of
# their own. Therefore this script uses a subfolder where needed, and only deletes files that were installed.

# Macros that list the installed files. `electron-builder.config.ts` writes this list for each release.
!include "..\dist\installed-files.nsh"

!macro customPageAfterChangeDir
  Page custom chooseOwnFolder
  Function chooseOwnFolder
    again:
    ${DirState} "$INSTDIR" $0
    ${If} $0 == 1
    ${AndIfNot} ${FileExists} "$INSTDIR\${APP_EXECUTABLE_FILENAME}"
    ${AndIfNot} ${FileExists} "$INSTDIR\${UNINSTALL_FILENAME}"
      StrCpy $INSTDIR "$INSTDIR\${APP_FILENAME}"
      Goto again
    ${EndIf}
    Abort
  FunctionEnd
!macroend

!define FORMER_VERSION "$INSTDIR\${PRODUCT_FILENAME}.former"

# The list of installed files is written before electron-builder adds these three, so add them here.
!macro eachFile DO
  !insertmacro eachInstalledFile ${DO}
  !insertmacro ${DO} "resources\app-update.yml"
  !insertmacro ${DO} "resources\elevate.exe"
  !insertmacro ${DO} "uninstallerIcon.ico"
!macroend

!macro moveInstalled NAME FROM TO
  ${If} ${FileExists} "${FROM}\${NAME}"
    Rename "${FROM}\${NAME}" "${TO}\${NAME}"
  ${EndIf}
!macroend

!macro setAside NAME
  !insertmacro moveInstalled "${NAME}" "$INSTDIR" "${FORMER_VERSION}"
!macroend

!macro putBack NAME
  !insertmacro moveInstalled "${NAME}" "${FORMER_VERSION}" "$INSTDIR"
!macroend

!macro makeFormerFolder NAME
  CreateDirectory "${FORMER_VERSION}\${NAME}"
!macroend

!macro removeFormerFolder NAME
  RMDir "${FORMER_VERSION}\${NAME}"
!macroend

!macro removeFile NAME
  Delete "$INSTDIR\${NAME}"
!macroend

!macro removeFolder NAME
  RMDir "$INSTDIR\${NAME}"
!macroend

!macro customRemoveFiles
  SetOutPath $TEMP
  # If an update finds a file in use, the former version must remain complete.
  # Therefore move its files aside first.
  ${If} ${isUpdated}
    # An earlier update may have been interrupted. Put the files back that it has moved aside.
    !insertmacro eachFile putBack
    RMDir /r "${FORMER_VERSION}"
    CreateDirectory "${FORMER_VERSION}"
    !insertmacro eachInstalledFolder makeFormerFolder
    ClearErrors
    !insertmacro eachFile setAside
    ${If} ${Errors}
      !insertmacro eachFile putBack
      !insertmacro eachInstalledFolder removeFormerFolder
      RMDir "${FORMER_VERSION}"
      Abort "A file in $INSTDIR is in use."
    ${EndIf}
  ${EndIf}
  RMDir /r "${FORMER_VERSION}"
  !insertmacro eachFile removeFile
  !insertmacro eachInstalledFolder removeFolder
  Delete "$INSTDIR\${UNINSTALL_FILENAME}"
  RMDir "$INSTDIR"
!macroend
