@echo off
rem Starts a dedicated server with the settings in server\server.json.
node --version >nul 2>nul
if errorlevel 1 (
  echo Please install Node from https://nodejs.org first.
  pause
  exit /b 1
)
node --max-semi-space-size=64 "%~dp0tools\server.mjs" %*
if errorlevel 1 pause
