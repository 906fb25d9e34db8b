; Starts the installed version with its Node. Windows shows this program's icon, and pins it to the taskbar.
Unicode true
Target amd64-unicode
Name "Zembrick"
OutFile "${OUTPUT}"
Icon "${ICON}"
RequestExecutionLevel user
SilentInstall silent

Section
  FileOpen $0 "$EXEDIR\current" r
  FileRead $0 $1
  FileClose $0
  SetOutPath "$EXEDIR"
  ExecShell "open" "$EXEDIR\$1\node.exe" \
    '${NODE_OPTIONS} "$EXEDIR\$1\tools\package\installed\start.mjs" ${OPTIONS}' ${WINDOW}
SectionEnd
