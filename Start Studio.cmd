@echo off
rem Opens the Studio.
node --version >nul 2>nul
if errorlevel 1 (
  echo Please install Node from https://nodejs.org first.
  pause
  exit /b 1
)
node "%~dp0tools\start.mjs" --studio %*
if errorlevel 1 pause
