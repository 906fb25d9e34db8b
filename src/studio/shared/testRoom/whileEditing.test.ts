import { expect, it } from 'vitest';
import { whileEditing } from './whileEditing.ts';

it('lets scripts use files while a test runs, but edit nothing', () => {
  const done: string[] = [];
  const action = (name: string) => [name, { label: name, run: () => done.push(name) }] as const;
  const actions = Object.fromEntries(['new', 'save', 'export', 'undo', 'remove'].map(action));
  for (const { run } of Object.values(whileEditing({ running: true }, actions))) run();
  expect(done).toEqual(['new', 'save', 'export']);
});
