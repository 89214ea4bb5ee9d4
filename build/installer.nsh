# The installer's maker takes every folder that has the program's name in its path, and removes it whole.
# Users choose folders of their own, and keep files beside the program.

# What the packed program consists of; written with each release.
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

# Files that the maker adds after the list was written.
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
  # An update that finds a file in use leaves the former version as it was.
  ${If} ${isUpdated}
    # An earlier try may have been cut off.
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
