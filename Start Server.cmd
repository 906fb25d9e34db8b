@echo off
rem Starts a dedicated server with the settings in server\server.json.
node --max-semi-space-size=64 "%~dp0tools\server.mjs" %*
if errorlevel 1 pause
