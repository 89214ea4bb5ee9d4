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
    ${AndIfNot} ${FileExists} "$INSTDIR\${UNINSTALL_FILENAME}"
      StrCpy $INSTDIR "$INSTDIR\${APP_FILENAME}"
      Goto again
    ${EndIf}
    Abort
  FunctionEnd
!macroend

!define FORMER_VERSION "$INSTDIR\${PRODUCT_FILENAME}.former"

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

!macro removeInstalled NAME
  Delete "$INSTDIR\${NAME}"
  RMDir /r "$INSTDIR\${NAME}"
!macroend

!macro customRemoveFiles
  SetOutPath $TEMP
  # An update that finds a file in use leaves the former version as it was.
  ${If} ${isUpdated}
    RMDir /r "${FORMER_VERSION}"
    CreateDirectory "${FORMER_VERSION}"
    ClearErrors
    !insertmacro eachInstalled setAside
    ${If} ${Errors}
      !insertmacro eachInstalled putBack
      RMDir "${FORMER_VERSION}"
      Abort "A file in $INSTDIR is in use."
    ${EndIf}
    RMDir /r "${FORMER_VERSION}"
  ${EndIf}
  !insertmacro eachInstalled removeInstalled
  !insertmacro removeInstalled uninstallerIcon.ico
  Delete "$INSTDIR\${UNINSTALL_FILENAME}"
  RMDir "$INSTDIR"
!macroend
