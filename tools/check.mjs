// Runs the static checks in parallel: types, lint and layers.
import { spawn } from 'node:child_process';
import { resolve } from 'node:path';
import { ensureInstalled } from './setup/installed.mjs';

const root = resolve(import.meta.dirname, '..');
await ensureInstalled(root);

// The tools' own scripts, not the `.bin` shims: those need a shell on Windows, which splits paths at spaces.
const steps = [
  ['types', ['node_modules/typescript/bin/tsc', '--noEmit']],
  [
    'declarations',
    ['node_modules/typescript/bin/tsc', '--project', 'tools/build/declarations.json', '--noEmit'],
  ],
  ['package types', ['tools/check/packageTypes.mjs']],
  ['lint', ['node_modules/@biomejs/biome/bin/biome', 'check', '--error-on-warnings', '--max-diagnostics=60']],
  ['layers', ['--import', 'tsx', 'tools/check/layers.ts']],
];

const results = await Promise.all(
  steps.map(
    ([name, args]) =>
      new Promise((done) => {
        let output = '';
        const child = spawn(process.execPath, args, { cwd: root });
        for (const stream of [child.stdout, child.stderr]) stream.on('data', (text) => (output += text));
        child.on('error', (error) => done({ name, ok: false, output: error.message }));
        child.on('close', (code) => done({ name, ok: code === 0, output }));
      }),
  ),
);
for (const { name, ok, output } of results) {
  if (!ok) console.error(`${output.trim()}\n`);
  console.log(`${ok ? 'ok    ' : 'FAILED'} ${name}`);
}
process.exitCode = results.every((result) => result.ok) ? 0 : 1;
