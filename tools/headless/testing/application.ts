/*
 * Gives tests a throwaway copy of the built application and runs the headless host in it. Making
 * one builds the checkout first, then fills a temporary folder with copies and links. `play`
 * writes its commands into that folder through `install`, starts a separate Node process on them
 * and hands back what it printed. Files installed earlier stay for later plays until `remove`
 * deletes the folder.
 */
import { execFile } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { promisify } from 'node:util';
import { build } from '../../build.mjs';
import type { HeadlessOptions } from '../main.ts';

const checkout = resolve(import.meta.dirname, '../../..');

/** A temporary copy of the built application, into which tests install files. */
export interface Application {
  /** Writes files, keyed by their path in `installed/`. */
  install(files: Readonly<Record<string, string>>): void;
  /** Runs the headless host on a script and returns its output. Rejects unless it exits with 0. */
  play(lines: string, options?: Partial<HeadlessOptions>): Promise<string>;
  remove(): void;
}

export async function makeApplication(): Promise<Application> {
  await build();
  const root = mkdtempSync(join(tmpdir(), 'zembrick-application-'));
  const install: Application['install'] = (files) => {
    for (const [path, text] of Object.entries(files)) {
      const file = join(root, 'installed', path);
      mkdirSync(dirname(file), { recursive: true });
      writeFileSync(file, text);
    }
  };
  const bundled = ['js', 'gamemodes/war', 'maps/city'].map((part) => `installed/${part}`);
  for (const part of ['package.json', 'dist/js', ...bundled]) {
    cpSync(join(checkout, part), join(root, part), { recursive: true });
  }
  // Linked instead of copied, so anything written below these two folders would land in the
  // checkout; `install` writes to the copied `installed/`. The 'junction' type matters on Windows
  // alone.
  for (const part of ['dist/assets', 'dist/packages'])
    symlinkSync(join(checkout, part), join(root, part), 'junction');
  return {
    install,
    async play(lines, options) {
      install({ 'lines.txt': lines });
      // The options are spread last, so a test can replace the settings or even the script.
      const choices = JSON.stringify({ settings: {}, script: join(root, 'installed/lines.txt'), ...options });
      const host = JSON.stringify(pathToFileURL(join(root, 'dist/js/tools/headless.js')).href);
      const application = JSON.stringify(join(root, 'dist'));
      // JSON strings are valid JavaScript literals, which keeps backslashes and quotes in paths
      // intact.
      const program = `process.exitCode = await (await import(${host})).main(${application}, ${choices})`;
      const values = ['--input-type=module', '-e', program];
      // Rejects on a non-zero exit code and also when the process runs for longer than two
      // minutes.
      const { stdout } = await promisify(execFile)(process.execPath, values, { timeout: 120_000 });
      return stdout;
    },
    remove: () => rmSync(root, { recursive: true, force: true }),
  };
}
