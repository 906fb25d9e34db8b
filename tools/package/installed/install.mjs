// Makes this version the installed one. The installer runs it; with `--start`, the game does that updates itself.
import { spawn } from 'node:child_process';
import { basename, join } from 'node:path';
import { currentVersion, root } from './folders.mjs';
import { install } from './installation.mjs';

const { argv, execPath } = process;

try {
  await install();
} catch (error) {
  console.error(`Zembrick could not be installed: ${error.message}`);
  process.exitCode = 1;
}

// After a failed update this is still the old version.
if (argv.includes('--start')) {
  const version = currentVersion();
  spawn(join(version, basename(execPath)), [join(version, 'tools/package/installed/start.mjs')], {
    cwd: root,
    detached: true,
    stdio: 'ignore',
    windowsHide: true,
  }).unref();
}
