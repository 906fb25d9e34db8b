// Builds and runs the dedicated server: `npm run server -- --config FILE`.
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from './build.mjs';
import { readCommandLine } from './setup/commandLine.mjs';
import { ensureInstalled } from './setup/installed.mjs';

const root = resolve(import.meta.dirname, '..');
const { values } = readCommandLine('npm run server -- [--config FILE]', {
  options: { config: { type: 'string' } },
});
// npm runs scripts in the project's folder, and keeps the caller's in INIT_CWD.
const config = values.config
  ? resolve(process.env.INIT_CWD ?? '.', values.config)
  : resolve(root, 'server/server.json');
await ensureInstalled(root);
await build();
const application = resolve(root, 'dist');
const { main } = await import(pathToFileURL(resolve(application, 'js/server/main.js')).href);
process.exit(await main(application, config));
