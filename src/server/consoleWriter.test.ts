import { spawn } from 'node:child_process';
import { once } from 'node:events';
import type { Readable } from 'node:stream';
import { text } from 'node:stream/consumers';
import { expect, test } from 'vitest';

const LINES = 50_000;

test.runIf(process.platform === 'linux')(
  'a terminal that accepts no text stops neither the process nor any line',
  async () => {
    const program = `
    const { writeFromChild } = await import('${new URL('consoleWriter.ts', import.meta.url)}');
    const end = writeFromChild();
    for (let line = 1; line <= ${LINES}; line++) console.log('Line ' + line);
    console.error('Problem');
    process.send('logged');
    await end();
    console.log('Direct again');
    process.exit();`;
    const command = `exec "${process.execPath}" --import tsx --input-type=module -e "$PROGRAM" 2>&4`;
    // Runs the command in a terminal of its own, which is full while nobody reads.
    const terminal = spawn('script', ['-qec', command, '/dev/null'], {
      stdio: ['ignore', 'pipe', 'inherit', 'ipc', 'pipe'],
      env: { ...process.env, PROGRAM: program },
    });
    try {
      expect(await once(terminal, 'message')).toContain('logged');
      const lines = (await text(terminal.stdout as NonNullable<typeof terminal.stdout>))
        .trimEnd()
        .split('\r\n');
      expect(lines.slice(-2)).toEqual([`Line ${LINES}`, 'Direct again']);
      expect(lines).toHaveLength(LINES + 1);
      expect(await text(terminal.stdio[4] as Readable)).toBe('Problem\n');
    } finally {
      terminal.kill();
    }
  },
);
