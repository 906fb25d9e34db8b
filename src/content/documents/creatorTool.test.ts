/*
 * Checks that the tool asks its host before it changes mode or sends a command, and that lookups
 * by kind or mode ignore names they do not know.
 */
import { expect, it, vi } from 'vitest';
import { ITEMS } from '#content/stock/items.ts';
import { activeToolKind, CreatorTool, creatorModel, ITEM_TOOL_MODES } from './creatorTool.ts';

it('does what its host allows, and asks each time', () => {
  // The host would allow `constructor`, so its refusal below shows that the tool also checks its
  // own list of modes.
  const allowed = new Set<unknown>(['spawn', 'terrain', 'constructor']);
  const execute = vi.fn((command: object) => Object.keys(command).length);
  const tool = new CreatorTool({ execute, allows: (mode) => allowed.has(mode) });
  expect([tool.select('terrain'), tool.trySelect('manipulate'), tool.trySelect('constructor')]).toEqual([
    'terrain',
    undefined,
    undefined,
  ]);
  expect(() => tool.select('configure')).toThrow('Creator tool mode is unavailable');
  // The mode overwrites the given action, so two keys remain, `action` and `id`, and the mock
  // returns their count.
  expect(tool.submit({ action: 'remove', id: 'a' })).toBe(2);
  expect(execute).toHaveBeenLastCalledWith({ action: 'terrain', id: 'a' });
  // Revoking the mode blocks the next command but does not change the mode, and the host's execute
  // is not called again.
  allowed.delete('terrain');
  expect(() => tool.submit({})).toThrow('Creator tool action is not permitted');
  expect([tool.mode, execute.mock.calls.length]).toEqual(['terrain', 1]);
  const nobodys = new CreatorTool({ execute });
  expect(nobodys.mode).toBe('spawn');
  expect(() => nobodys.submit({})).toThrow('Creator tool action is not permitted');
});

// Only the multi-mode tool follows the mode: in terrain mode it keeps its own kind, and the
// gravity tool stays `gravity` even in spawn mode. The rifle has no tool kind.
it.each([
  [ITEMS.creatorTool, 'spawn', 'spawn'],
  [ITEMS.creatorTool, 'manipulate', 'gravity'],
  [ITEMS.creatorTool, 'terrain', 'creator'],
  [ITEMS.gravityTool, 'spawn', 'gravity'],
  [ITEMS.rifle, 'spawn', undefined],
])('%j in the mode %s works like %s', (def, creatorMode, kind) => {
  expect(activeToolKind({ item: { def } }, { creatorMode })).toBe(kind);
  expect(activeToolKind({ item: { def } }, () => ({ creatorMode }))).toBe(kind);
});

// `constructor` and `toString` are names that plain objects inherit, so a careless lookup would
// find a function.
it('knows only its own kinds and modes', () => {
  expect([ITEM_TOOL_MODES.gravity, ITEM_TOOL_MODES.heal, ITEM_TOOL_MODES.constructor]).toEqual([
    'manipulate',
    undefined,
    undefined,
  ]);
  expect(['configure', 'toString', undefined].map(creatorModel)).toEqual([
    'configureTool',
    'spawnTool',
    'spawnTool',
  ]);
});
