// Builds and runs the list of public servers: `npm run master -- --config FILE`.
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from './build.mjs';
import { readCommandLine } from './setup/commandLine.mjs';
import { ensureInstalled } from './setup/installed.mjs';

const root = resolve(import.meta.dirname, '..');
const { values } = readCommandLine('npm run master -- [--config FILE]', {
  options: { config: { type: 'string' } },
});
await ensureInstalled(root);
await build();
const { main } = await import(pathToFileURL(resolve(root, 'dist/js/masterList/main.js')).href);
// npm runs scripts in the project's folder, and keeps the caller's in INIT_CWD.
process.exit(await main(values.config && resolve(process.env.INIT_CWD ?? '.', values.config)));
