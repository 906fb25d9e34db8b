import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { expect, test } from 'vitest';

test.skipIf(process.platform === 'win32')('a program without a terminal outlives a hangup', async () => {
  const program = `
    (await import('${new URL('ignoreHangup.node.ts', import.meta.url)}')).ignoreHangup();
    process.on('message', (message) => process.send(message));
    process.send('ready');`;
  const child = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', program], {
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
  });
  const ended = once(child, 'exit');
  expect((await once(child, 'message'))[0]).toBe('ready');
  child.kill('SIGHUP');
  // One that has ended answers no more.
  child.send('still here', () => {});
  expect(await Promise.race([once(child, 'message'), ended])).toContain('still here');
  child.kill();
  await ended;
});
