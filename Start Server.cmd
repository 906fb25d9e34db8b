@echo off
rem Starts a dedicated server with the settings in server\server.json.
node "%~dp0tools\server.mjs" %*
if errorlevel 1 pause
