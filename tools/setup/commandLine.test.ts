/*
 * Runs each tool as a real child process with a misspelt option and compares the exit code, stdout
 * and the whole of stderr, so that an extra line or a stack trace fails the test.
 */
import { execFile } from 'node:child_process';
import { resolve } from 'node:path';
import { promisify } from 'node:util';
import { expect, it } from 'vitest';

it.each([
  ['server', '--confg', '[--config FILE]'],
  ['headless', '--mod', '[script] [--map ID] [--mode ID] [setting=value]'],
])(
  'npm run %s answers an unknown option with the known ones, in one line',
  async (program, option, known) => {
    const running = promisify(execFile)(process.execPath, [resolve(`tools/${program}.mjs`), option]);
    const stderr = `Unknown option '${option}'. Usage: npm run ${program} -- ${known}\n`;
    await expect(running).rejects.toMatchObject({ code: 1, stdout: '', stderr });
  },
);
