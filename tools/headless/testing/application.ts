import { execFile } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { promisify } from 'node:util';
import { build } from '../../build.mjs';
import type { HeadlessOptions } from '../main.ts';

const built = resolve(import.meta.dirname, '../../../dist');

/** A temporary copy of the built application, into which tests install files. */
export interface Application {
  /** Writes files, keyed by relative path. */
  install(files: Readonly<Record<string, string>>): void;
  /** Runs the headless host on a script and returns its output. */
  play(lines: string, options?: Partial<HeadlessOptions>): Promise<string>;
  remove(): void;
}

export async function makeApplication(): Promise<Application> {
  await build();
  const root = mkdtempSync(join(tmpdir(), 'zembrick-application-'));
  const install: Application['install'] = (files) => {
    for (const [path, text] of Object.entries(files)) {
      mkdirSync(dirname(join(root, path)), { recursive: true });
      writeFileSync(join(root, path), text);
    }
  };
  for (const part of ['package.json', 'js', 'gamemodes/war', 'maps/city']) {
    cpSync(join(built, part), join(root, part), { recursive: true });
  }
  symlinkSync(join(built, 'assets'), join(root, 'assets'));
  return {
    install,
    async play(lines, options) {
      install({ 'lines.txt': lines });
      const choices = JSON.stringify({ settings: {}, script: join(root, 'lines.txt'), ...options });
      const host = JSON.stringify(join(root, 'js/tools/headless.js'));
      const program = `(await import(${host})).main(${JSON.stringify(root)}, ${choices})`;
      const values = ['--input-type=module', '-e', program];
      const { stdout } = await promisify(execFile)(process.execPath, values, { timeout: 120_000 });
      return stdout;
    },
    remove: () => rmSync(root, { recursive: true, force: true }),
  };
}
