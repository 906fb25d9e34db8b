// Starts the game, or with `--studio` the Studio.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { installedFolder } from '#content/packages/contentRoots.node.ts';
import { APP_VERSION } from '#core/buildVersion.ts';
import { generateManifest } from './contentManifest.ts';
import { browserPlatform } from './platform/browserPlatform.ts';
import { feedUpdater } from './platform/feedUpdater.ts';
import { fileErrorMessage } from './platform/fileErrors.ts';
import { readRelease } from './release.ts';
import { startShell } from './shell.ts';

// The terminal, or the program that reads the output, may close first.
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});

const scripts = import.meta.dirname;
const application = resolve(scripts, '../..');
const { env: environment } = process;
const release = readRelease(application);
const feed = release?.publish;

if (!environment.ZEMBRICK_BROWSER) {
  console.error('`npm start` finds the browser that shows the windows; ZEMBRICK_BROWSER names it.');
  process.exit(1);
}

try {
  await startShell({
    platform: browserPlatform({
      browsers: environment.ZEMBRICK_BROWSER.split('\n'),
      main: import.meta.filename,
      scripts,
      environment,
      resources: release && installedFolder(application),
      createUpdater: feed && ((program) => feedUpdater({ feed, version: APP_VERSION, application, program })),
    }),
    studio: process.argv.includes('--studio'),
    environment,
    application,
    scripts,
    identify: () => generateManifest(application, installedFolder(application)),
    refresh: rebuild,
    staysWithoutWindows: process.platform === 'darwin',
  });
} catch (error) {
  await showFailure(fileErrorMessage(error));
  process.exit(1);
}

/** Who starts an installed build from the menu has no terminal to read this in. */
async function showFailure(message: string): Promise<void> {
  if (!release) return console.error(message);
  const dialogs = resolve(application, 'tools/package/installed/dialog.mjs');
  const { showMessage }: { showMessage(text: string): void } = await import(pathToFileURL(dialogs).href);
  showMessage(message);
}

/** In a source checkout, rebuilds so that a reload picks up edits. */
async function rebuild(): Promise<void> {
  const build = resolve(application, '../tools/build.mjs');
  if (!existsSync(build)) {
    await generateManifest(application, installedFolder(application));
    return;
  }
  const [code] = await once(spawn(process.execPath, [build], { stdio: 'inherit' }), 'exit');
  if (code !== 0) throw new Error('The build failed');
}
