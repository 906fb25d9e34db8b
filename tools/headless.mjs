// Plays a round on the built application without a window: interactively with `npm run headless`, or from a script with
// `npm run headless -- script.txt --map city --mode war points=50`.
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from './build.mjs';
import { readCommandLine } from './setup/commandLine.mjs';
import { ensureInstalled } from './setup/installed.mjs';

const root = resolve(import.meta.dirname, '..');
const { values, positionals } = readCommandLine(
  'npm run headless -- [script] [--map ID] [--mode ID] [setting=value]',
  { allowPositionals: true, options: { map: { type: 'string' }, mode: { type: 'string' } } },
);
const settings = positionals.filter((word) => word.includes('=')).map((word) => word.split('='));
// npm runs scripts in the project's folder, and keeps the caller's in INIT_CWD.
const [script] = positionals
  .filter((word) => !word.includes('='))
  .map((path) => resolve(process.env.INIT_CWD ?? '.', path));
await ensureInstalled(root);
await build();
const application = resolve(root, 'dist');
const { main } = await import(pathToFileURL(resolve(application, 'js/tools/headless.js')).href);
process.exitCode = await main(application, { ...values, settings: Object.fromEntries(settings), script });
