; Installs Zembrick for the current user. `/S` installs it without a window.
!include LogicLib.nsh
Unicode true
Target amd64-unicode
Name "Zembrick ${VERSION}"
OutFile "${OUTPUT}"
Icon "${FILES}/shared/icon.ico"
UninstallIcon "${FILES}/shared/icon.ico"
RequestExecutionLevel user
BrandingText "Zembrick ${VERSION}"
CompletedText "Zembrick is installed. Start it from the Start menu."
; Otherwise a silent installation on a full disk would leave files out.
AllowSkipFiles off
SetCompressor /SOLID lzma
SetCompressorDictSize 32
InstallDir "$LOCALAPPDATA\Programs\Zembrick"
!define SCRIPTS "tools\package\installed"
!define REGISTRY "Software\Microsoft\Windows\CurrentVersion\Uninstall\Zembrick"

Page instfiles
UninstPage uninstConfirm
UninstPage instfiles

Var Version
Var Marker

; Waits up to five seconds, as a virus scanner may hold new files for a moment.
!macro RemoveVersion
  ${For} $0 1 50
    RMDir /r "$Version"
    ${IfNot} ${FileExists} "$Version"
      ${Break}
    ${EndIf}
    Sleep 100
  ${Next}
!macroend

Section
  ; A game that updates itself only lets it unpack, and installs the version when it restarts.
  ReadEnvStr $Version ZEMBRICK_UNPACK_TO
  ${If} $Version != ""
    SetOutPath "$Version"
    File /r "${FILES}/*"
    Return
  ${EndIf}

  System::Call "kernel32::GetTickCount()i.r0"
  StrCpy $Version "$INSTDIR\${VERSION}-$0"
  SetOutPath "$Version"
  ; While this file is open, a game that starts meanwhile doesn't remove the folder as an old version.
  FileOpen $Marker "$Version\installing" w
  File /r "${FILES}/*"
  ; The current folder can't be removed.
  SetOutPath "$INSTDIR"
  nsExec::ExecToLog '"$Version\node.exe" "$Version\${SCRIPTS}\install.mjs"'
  Pop $0
  FileClose $Marker
  Delete "$Version\installing"
  ${If} $0 != 0
    SetErrorLevel 1
    Abort "Zembrick could not be installed."
  ${EndIf}
  WriteUninstaller "$INSTDIR\uninstall.exe"
  CreateDirectory "$SMPROGRAMS\Zembrick"
  CreateShortcut "$SMPROGRAMS\Zembrick\Zembrick.lnk" "$INSTDIR\Zembrick.exe"
  CreateShortcut "$SMPROGRAMS\Zembrick\Zembrick Studio.lnk" "$INSTDIR\Zembrick Studio.exe"
  CreateShortcut "$SMPROGRAMS\Zembrick\Zembrick Server.lnk" "$INSTDIR\Zembrick Server.exe"
  WriteRegStr HKCU "${REGISTRY}" "DisplayName" "Zembrick"
  WriteRegStr HKCU "${REGISTRY}" "DisplayIcon" "$INSTDIR\icon.ico"
  WriteRegStr HKCU "${REGISTRY}" "UninstallString" '"$INSTDIR\uninstall.exe"'
  WriteRegDWORD HKCU "${REGISTRY}" "NoModify" 1
  WriteRegDWORD HKCU "${REGISTRY}" "NoRepair" 1
SectionEnd

; Runs after `Abort`, and if the disk is full.
Function .onInstFailed
  ; The current folder can't be removed, nor can a file that is open.
  SetOutPath "$TEMP"
  FileClose $Marker
  FileOpen $0 "$INSTDIR\current" r
  FileRead $0 $1
  FileClose $0
  ; It may name this version, but another program holds it. The next start removes what isn't needed.
  ${If} $1 == ""
  ${AndIf} ${FileExists} "$INSTDIR\current"
    Return
  ${EndIf}
  ${If} $Version != ""
  ${AndIf} $Version != "$INSTDIR\$1"
    !insertmacro RemoveVersion
  ${EndIf}
  RMDir "$INSTDIR"
FunctionEnd

; Updates leave the uninstaller as it is, so later versions need the same script.
Section "Uninstall"
  FileOpen $0 "$INSTDIR\current" r
  FileRead $0 $1
  FileClose $0
  ; Empty after an uninstallation that was interrupted. The folder would then be the one with the user's packages.
  ${If} $1 != ""
    StrCpy $Version "$INSTDIR\$1"
    ; A running program can't be opened for writing.
    ClearErrors
    FileOpen $0 "$Version\node.exe" a
    ${If} ${Errors}
      StrCpy $0 1
    ${Else}
      FileClose $0
      nsExec::ExecToLog '"$Version\node.exe" "$Version\${SCRIPTS}\start.mjs" --uninstall'
      Pop $0
    ${EndIf}
    ${If} $0 != 0
      SetErrorLevel 1
      Abort "Zembrick is still open. Close it, then uninstall it again."
    ${EndIf}
    !insertmacro RemoveVersion
  ${EndIf}
  Delete "$INSTDIR\uninstall.exe"
  RMDir "$INSTDIR"
  RMDir /r "$SMPROGRAMS\Zembrick"
  DeleteRegKey HKCU "${REGISTRY}"
SectionEnd
