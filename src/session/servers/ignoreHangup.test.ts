import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { expect, test } from 'vitest';

test.runIf(process.platform === 'linux').each([
  ['without a terminal outlives a hangup', ['sh', '-c'], true],
  ['that writes to a terminal ends with it', ['script', '/dev/null', '-qec'], false],
])('a program %s', async (_case, [shell = '', ...options], outlives) => {
  const program = `
    (await import('${new URL('ignoreHangup.node.ts', import.meta.url)}')).ignoreHangup();
    process.on('message', (message) => process.send(message));
    process.send(process.pid);`;
  const command = `exec "${process.execPath}" --import tsx --input-type=module -e "$PROGRAM" < /dev/null`;
  const child = spawn(shell, [...options, command], {
    stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
    env: { ...process.env, PROGRAM: program },
  });
  const ended = once(child, 'exit');
  const [pid] = await once(child, 'message');
  process.kill(pid, 'SIGHUP');
  // One that has ended answers no more.
  child.send('still here', () => {});
  const [answer] = await Promise.race([once(child, 'message'), ended]);
  expect(answer === 'still here').toBe(outlives);
  child.kill();
  await ended;
});
