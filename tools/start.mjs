// Launches the game, or the Studio with `npm start -- --studio`, after installing dependencies and building as needed.
import { spawn } from 'node:child_process';
import { resolve } from 'node:path';
import { build } from './build.mjs';
import { ensureBrowser, findBrowsers } from './setup/browser.mjs';
import { ensureInstalled } from './setup/installed.mjs';
import { forwardsSignals } from './setup/platforms.mjs';

const root = resolve(import.meta.dirname, '..');
const { env, platform } = process;

if (platform === 'linux' && !env.DISPLAY && !env.WAYLAND_DISPLAY) {
  console.error(
    'There is no screen to open a window on. Without one, `xvfb-run npm start` runs the game unseen.',
  );
  process.exit(1);
}
await ensureInstalled(root);
ensureBrowser();
await build();

const shell = spawn(process.execPath, ['dist/js/desktop/main.js', ...process.argv.slice(2)], {
  cwd: root,
  stdio: 'inherit',
  env: { ...env, ZEMBRICK_BROWSER: findBrowsers().join('\n') },
});
// The shell closes its windows gracefully, and this process exits with it.
for (const signal of ['SIGINT', 'SIGTERM']) {
  process.on(signal, () => {
    if (forwardsSignals(platform)) shell.kill(signal);
  });
}
shell.on('exit', (code) => {
  process.exitCode = code ?? 1;
});
