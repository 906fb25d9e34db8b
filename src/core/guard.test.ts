import { expect, it } from 'vitest';
import { Guard } from './guard.ts';

it('continues when a callback throws or rejects, and logs each failure once', async () => {
  const lines: string[] = [];
  const guard = new Guard((line) => lines.push(line));
  const fail = (): number => {
    throw new Error('broken');
  };
  expect([guard.run('law', fail, 5), guard.run('law', fail, 6), guard.run('law', () => 7, 0)]).toEqual([
    5, 6, 7,
  ]);
  guard.run('later', async () => fail(), undefined);
  await Promise.resolve();
  expect(lines).toEqual(['law failed: broken', 'later failed: broken']);
});

it('an owner that keeps failing in new ways is muted, and no other', () => {
  const lines: string[] = [];
  const guard = new Guard((line) => lines.push(line));
  for (let n = 0; n < 2000; n++) guard.report('noisy', new Error(`failure ${n}`));
  guard.report('quiet', new Error('once'));
  expect(lines.length).toBeLessThan(200);
  expect(lines.at(-1)).toBe('quiet failed: once');
});
