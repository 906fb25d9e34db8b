/*
 * Runs the selection, land and brush code on small maps built in memory and compares the results
 * with numbers worked out by hand. The selection cases start from a new four-block map with nested
 * groups, so no state passes between them. Where a command should be valid as a whole, an
 * EditorDocument that authorizes everything executes it, and the resulting document is checked.
 * Error cases match only part of the message.
 */
import { describe, expect, it } from 'vitest';
import type { Vector3Tuple } from '#core/vector.ts';
import { EditorDocument } from './editorDocument.ts';
import { LandDrawStroke } from './landDrawStroke.ts';
import type { MapObject } from './mapDocument.ts';
import { newMap } from './newDocument.ts';
import {
  childUnder,
  duplicateSelection,
  groupObjects,
  rotationCommand,
  scaleSelectionCommand,
  topGroupOf,
} from './selection.ts';
import { brushSamples } from './terrainBrush.ts';
import { expandTerrain, landExtension } from './terrainGrid.ts';

const block = (id: string, position: Vector3Tuple): MapObject => ({
  id,
  type: 'block',
  position,
  size: [1, 2, 1],
  yaw: 0,
  color: 0,
});

function grouped() {
  const map = newMap();
  map.data.objects.push(...['a', 'b', 'c', 'd'].map((id, n) => block(id, [n * 2, 1, 0])));
  // B sits between a and b, so a walk that put objects before groups would give a, b, c, d instead
  // of a, c, d, b.
  map.data.groups = [
    { id: 'A', members: ['a', 'B', 'b'] },
    { id: 'B', members: ['c', 'd'] },
  ];
  return map;
}

describe('a selection', () => {
  it('walks the tree of groups', () => {
    const map = grouped();
    expect(groupObjects(map, 'A')).toEqual(['a', 'c', 'd', 'b']);
    expect(groupObjects(map, 'none')).toEqual(['none']);
    // From d the climb goes through B, whose parent is A, so B is returned. From a it reaches A,
    // which has no parent, without meeting B.
    expect([childUnder(map, 'A', 'd'), childUnder(map, 'B', 'a')]).toEqual(['B', undefined]);
    expect(topGroupOf(map, 'd')?.id).toBe('A');
  });

  it('rotates and scales about its centre', () => {
    const map = grouped();
    // The centre is x = 1, z = 0. Block a has dx = -1, so a quarter turn gives z = 0 - (-1) * 1 =
    // 1, and rounding to six decimals removes the residue of cos(π/2).
    const turned = rotationCommand(map, ['a', 'b'], Math.PI / 2).commands;
    expect(turned.map((command) => 'transform' in command && command.transform.position)).toEqual([
      [1, 1, 1],
      [1, 1, -1],
    ]);
    // The pivot height is the bottom of the block, 1 - 2 / 2 = 0, so doubling moves its centre
    // from 1 to 2 while the bottom stays at 0.
    const [grown] = scaleSelectionCommand(map, ['a', 'a'], 2).commands;
    expect(grown).toMatchObject({ transform: { size: [2, 4, 2], position: [0, 2, 0] } });
    expect(() => rotationCommand(map, [], 1)).toThrow('Nothing to rotate');
    expect(() => scaleSelectionCommand(map, ['a'], 100.5)).toThrow('Scale factor must be greater than zero');
  });

  it('is copied members first, an inner group once, and as one valid edit', () => {
    const map = grouped();
    let count = 0;
    const makeId = (prefix: string) => `${prefix}-${count++}`;
    const { command, roots } = duplicateSelection(map, ['A', 'B'], { makeId });
    const made = command.commands.map((child) =>
      child.action === 'group' ? child.group.members : child.action,
    );
    // IDs are numbered on the way down but groups are emitted on the way up: A takes 0, a 1, B 2,
    // c 3, d 4 and b 5. B's command therefore precedes that of A, which refers to group-2.
    expect(made).toEqual([
      'spawn',
      'spawn',
      'spawn',
      ['block-3', 'block-4'],
      'spawn',
      ['block-1', 'group-2', 'block-5'],
    ]);
    // B was selected too, but it lies inside A and is copied with it, so only A's copy is a root.
    expect(roots).toEqual(['group-0']);
    const editor = new EditorDocument(map, { authorize: () => true });
    expect(editor.execute(command).data.objects).toHaveLength(8);
    expect(() => duplicateSelection(map, ['a'], { makeId: () => 'b' })).toThrow(
      'Duplicate selection needs fresh valid IDs',
    );
  });

  it('that is far too large is refused at once, however deep its groups lie', () => {
    const map = newMap();
    map.data.objects = Array.from({ length: 30_001 }, (_, n) => block(`o${n}`, [0, 0, 0]));
    // Each group holds one object and the next group, and the last holds two objects. Walking from
    // g0 thus yields the objects in index order, at a depth where recursion could overflow the
    // call stack.
    map.data.groups = Array.from({ length: 30_000 }, (_, n) => ({
      id: `g${n}`,
      members: [`o${n}`, n === 29_999 ? 'o30000' : `g${n + 1}`],
    }));
    const everything = map.data.objects.map(({ id }) => id);
    expect(() => duplicateSelection(map, everything)).toThrow('Duplicate fewer than 2000');
    expect(groupObjects(map, 'g0')).toEqual(everything);
  });
});

describe('land', () => {
  it('grows by whole cells and leaves the old ground where it was', () => {
    const { data } = newMap({ size: 16 });
    data.terrain.heights[0] = 5;
    const { terrain, bounds } = expandTerrain(data, { west: 2, north: 1, height: 3 });
    expect([terrain.width, terrain.depth, terrain.origin]).toEqual([19, 18, [-10, 0, -9]]);
    // Two columns were added in the west and one row in the north, so old sample 0 is now at row
    // 1, column 2 of a grid 19 wide. Index 0 is new ground at height 3.
    expect([terrain.heights[19 + 2], terrain.heights[0], bounds.minX]).toEqual([5, 3, -10]);
    expect(() => expandTerrain(data, { west: 257 })).toThrow('Expansion needs 1–256 cells');
    expect(landExtension(data, { x: 0, z: 0 })).toBeUndefined();
    expect(landExtension(data, { x: 2.1, z: 0 })).toMatchObject({ east: 1, west: 0 });
  });

  it('drawn out of the map is one edit that gives exactly what the stroke showed', () => {
    const map = newMap({ size: 32 });
    map.data.terrain.heights.fill(-8);
    const stroke = new LandDrawStroke(map.data, { height: 2 });
    expect(stroke.stamp(0, 0)).toBe(true);
    expect(stroke.stamp(20, 6)).toBe(true);
    const editor = new EditorDocument(map, { authorize: () => true });
    const command = stroke.command();
    if (!command) throw new Error('The stroke made no command');
    const { terrain, bounds } = editor.execute(command).data;
    expect(terrain).toEqual(stroke.data.terrain);
    expect(bounds).toEqual(stroke.data.bounds);
    expect(Math.max(...terrain.heights)).toBe(2);
    // Ground, size and bounds changed in one command, so a single undo must restore them all.
    editor.undo();
    expect(editor.snapshot()).toEqual(map);
    expect(() => stroke.stamp(2000, 0)).toThrow('Expansion needs');
    const above = new LandDrawStroke(newMap().data, { height: -3 });
    expect([above.stamp(0, 0), above.command()]).toEqual([false, undefined]);
  });

  // The columns are mode, target and expected centre height. At the centre the weight is 1, so
  // flatten goes halfway from 1 to 3, while raise, lower and smooth ignore the target.
  it.each([
    ['raise', 1, 1.5],
    ['lower', 1, 0.5],
    ['flatten', 3, 2],
    ['smooth', 1, 1],
  ] as const)('is shaped by the brush: %s', (mode, target, centre) => {
    const { terrain } = newMap({ size: 16 }).data;
    terrain.heights.fill(1);
    const samples = brushSamples(terrain, {
      mode,
      x: 0,
      z: 0,
      radius: 3,
      strength: 0.5,
      softness: 0.5,
      target,
    });
    const middle = samples.find(({ index }) => index === 8 * 17 + 8);
    // Smoothing level ground changes nothing, and unchanged samples are omitted, so a missing
    // sample counts as the original height 1.
    expect(middle?.height ?? 1).toBe(centre);
    expect(samples.every(({ index }) => Math.hypot((index % 17) - 8, Math.floor(index / 17) - 8) <= 3)).toBe(
      true,
    );
  });
});
