// Starts the installed game; with `--studio` the Studio, with `--server` a dedicated server, with `--master` the list of
// public servers.
import { once } from 'node:events';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { findBrowsers } from '../../setup/browser.mjs';
import { readCommandLine } from '../../setup/commandLine.mjs';
import { showMessage } from './dialog.mjs';
import { application, removeLeftovers, root } from './folders.mjs';
import { completeInstallation } from './installation.mjs';

const usage = 'zembrick [--studio] [--server [--config FILE]] [--master [--config FILE]] [--uninstall]';
const { values } = readCommandLine(usage, {
  options: {
    studio: { type: 'boolean' },
    server: { type: 'boolean' },
    master: { type: 'boolean' },
    config: { type: 'string' },
    uninstall: { type: 'boolean' },
  },
});

if (values.uninstall) {
  const { uninstall } = await import('./uninstall.mjs');
  process.exit(uninstall() ? 0 : 1);
}
await completeInstallation();
removeLeftovers();
if (values.server) await host();
else if (values.master) await listServers();
else await openWindow();

async function host() {
  const { main } = await import(pathToFileURL(join(application, 'js/server/main.js')).href);
  const code = await main(application, resolve(values.config ?? join(root, 'server/server.json')));
  if (code !== 0 && process.stdin.isTTY) {
    // A terminal that was opened for the server closes with it.
    console.log('Press Enter to close the server.');
    await once(process.stdin, 'data');
  }
  process.exit(code);
}

async function listServers() {
  const { main } = await import(pathToFileURL(join(application, 'js/masterList/main.js')).href);
  process.exit(await main(values.config && resolve(values.config)));
}

async function openWindow() {
  const browsers = findBrowsers();
  if (browsers.length === 0) {
    showMessage(
      'Zembrick needs a Chromium-family browser for its windows. Please install the package "chromium", then start Zembrick again.',
    );
    process.exit(1);
  }
  process.env.ZEMBRICK_BROWSER = browsers.join('\n');
  await import(pathToFileURL(join(application, 'js/desktop/main.js')).href);
}
