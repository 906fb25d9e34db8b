@echo off
rem Starts a dedicated server with the settings in server\server.json.
rem Explorer also opens it inside an archive, without the other files.
if not exist "%~dp0tools\server.mjs" (
  echo Please unpack the whole archive first, and open this file in the unpacked folder.
  pause
  exit /b 1
)
node --version >nul 2>nul
if errorlevel 1 (
  echo Please install Node from https://nodejs.org first.
  pause
  exit /b 1
)
node --max-semi-space-size=64 "%~dp0tools\server.mjs" %*
if errorlevel 1 pause
