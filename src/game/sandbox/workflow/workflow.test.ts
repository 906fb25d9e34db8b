import { describe, expect, test } from 'vitest';
import { authoringMotion } from './authoringMotion.ts';
import { mapPresetAvailability, runtimePresets } from './presets.ts';
import {
  adjustPreviewHeight,
  type Box,
  previewCommand,
  selectionPreview,
  transformProblem,
} from './transformPreview.ts';

describe('the height offset', () => {
  test.each([
    [{ step: 0.5 }, 1, 0],
    [{ step: 0.5, fine: true }, 0.31, 0.29],
    [{}, 0.4, 0.2],
  ])('of 0.3 m with %o becomes %d upward and %d downward', (options, up, down) => {
    expect([-120, 120, 0].map((wheel) => adjustPreviewHeight(0.3, wheel, options))).toEqual([up, down, 0.3]);
  });

  test.each([101, -1, Number.NaN])('refuses the step %d', (step) => {
    expect(() => adjustPreviewHeight(0, 1, { step })).toThrow('Invalid preview height adjustment');
  });
});

test('a moved selection turns about its primary object', () => {
  const box = (id: string, x: number, y: number) =>
    ({ id, position: [x, y, 0], size: [1, 1, 1], yaw: 0 }) as const;
  const objects = [box('east', 1, 2), box('other', 5, 0), box('primary', 0, 1)];
  const copies = selectionPreview(objects, ['primary', 'east'], 'primary', [10, 3, 10], Math.PI / 2, 0.5);
  expect(previewCommand(copies)).toEqual({
    action: 'batch',
    commands: [
      { action: 'manipulate', id: 'east', transform: { position: [10, 4.5, 9], yaw: Math.PI / 2 } },
      { action: 'manipulate', id: 'primary', transform: { position: [10, 3.5, 10], yaw: Math.PI / 2 } },
    ],
  });
  expect(selectionPreview(objects, ['east'], 'gone', [0, 0, 0])).toEqual([]);
  expect(() => previewCommand([])).toThrow('No valid transform preview');
});

test.each([
  [8, 0, 0, ''],
  [8.001, 0, 0, 'Preview extends outside map bounds'],
  [9, 8, Math.PI / 2, ''],
  [9, 8.001, Math.PI / 2, 'Preview extends outside map bounds'],
  [0, 0, Number.NaN, 'Invalid transform'],
])('a 4 × 2 m box at %d, %d turned by %d: "%s"', (x, z, yaw, problem) => {
  const box: Box = { position: [x, 99, z], size: [4, 1, 2], yaw };
  expect(transformProblem([box], { minX: -10, maxX: 10, minZ: -10, maxZ: 10 })).toBe(problem);
});

test.each([
  [{ type: 'block' }, {}, ['', '']],
  [undefined, {}, ['Select one panel', 'Requires a static block, mesh or prop']],
  [{ type: 'door' }, {}, ['Requires a block, mesh or prop panel', 'Requires a static block, mesh or prop']],
  [{ type: 'block' }, { count: 2, busy: true }, Array(2).fill('Wait for the current operation')],
  [{ type: 'block' }, { busy: true, testing: true }, Array(2).fill('Stop playtest before editing')],
] as const)('the map presets of %o in %o', (object, context, reasons) => {
  const presets = mapPresetAvailability(object, context);
  expect(presets.slice(0, 2).map(({ reason }) => reason)).toEqual(reasons);
  expect(presets.map(({ enabled }) => enabled)).toEqual([
    ...reasons.map((reason) => !reason),
    ...Array(6).fill(false),
  ]);
});

test('a runtime preset is the first object entry with its component', () => {
  const entries = ['prop', 'object'].map((kind) => ({ id: `${kind}:lamp`, kind, content: 'lamp' }));
  const definitions = [{ id: 'lamp', components: { light: {} } }];
  const enabled = (maySpawn: boolean) =>
    runtimePresets(entries, definitions, maySpawn).filter((it) => it.enabled);
  expect(enabled(true)).toEqual([{ id: 'object:lamp', label: 'Light', enabled: true, reason: '' }]);
  expect(enabled(false)).toEqual([]);
});

test.each([
  [['KeyW', 'KeyA', 'KeyC'], 'fly', { looking: true, forward: 1, side: -1, vertical: -1 }],
  [['KeyW', 'KeyS'], 'walk', { looking: true, forward: 0 }],
  [['KeyS', 'ControlLeft'], 'walk', { looking: false, forward: 0 }],
  [['KeyW'], 'paused', { looking: false, forward: 0 }],
] as const)('the keys %o while in %s', (keys, movement, motion) => {
  const isDown = (...codes: readonly string[]) => keys.some((key) => codes.includes(key));
  expect(authoringMotion({ looking: true, authoringModifiers: false, isDown }, movement)).toMatchObject(
    motion,
  );
});
