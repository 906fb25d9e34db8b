import { expect, test } from 'vitest';
import type { MapObject } from '#content/documents/mapDocument.ts';
import { change, edit } from '../editing/change.ts';
import { footprint, wantedSize } from '../editing/terrainActions.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { testWorkshop } from '../testing/testWorkshop.ts';
import { libraryEntries } from './libraryEntries.ts';
import { type LibraryFilter, libraryGroups, NO_FILTER } from './libraryFilter.ts';
import { applyLighting, mapLighting } from './lightingDialog.tsx';
import { rowTexts } from './objectList.tsx';

const undo = (workshop: MapWorkshop) => change(workshop, () => workshop.editor.history('undo'));
const object = (id: string, fields: Partial<MapObject> = {}): MapObject => ({
  id,
  type: 'block',
  position: [1, 3, 2],
  size: [1, 2, 1],
  yaw: 0,
  color: 0,
  ...fields,
});

test('the library lists primitives, stock assets and door templates by pack, and filters them', async () => {
  const entries = libraryEntries((await testWorkshop()).world);
  const shown = (filter: Partial<LibraryFilter>) =>
    libraryGroups(entries, { ...NO_FILTER, ...filter }).map((group) => [
      group.heading,
      ...group.entries.map(({ id }) => id),
    ]);
  expect(shown({ query: 'WOODEN door' })).toEqual([
    ['Base Content', 'props:door-wood'],
    ['Addon · fixtures', 'template/fixtures.wooden-door'],
  ]);
  const labels = entries.map(({ label }) => label);
  expect(labels.filter((label, index) => labels.indexOf(label) !== index)).toEqual([]);
  expect(shown({ categories: ['Markers', 'Building'] })).toEqual([
    ['Base Content', 'block', 'spawn', 'point', 'zone'],
  ]);
  expect(shown({ pack: 'fixtures', query: 'crate' })).toEqual([]);
});

test('a row shows the name, else the label, else the id, numbered if it repeats, and the outermost group', () => {
  const objects = [
    object('a', { label: 'Block', properties: { name: 'Step' } }),
    object('b', { label: 'Block' }),
    object('c'),
    object('d', { label: 'Block' }),
  ];
  const groups = [
    { id: 'inner', label: 'Porch', members: ['a', 'x'] },
    { id: 'outer', label: 'House', members: ['inner', 'y'] },
    { id: 'plain', members: ['b', 'z'] },
  ];
  const texts = objects.map(rowTexts(objects, groups));
  expect(texts).toEqual(['Step · House', 'Block · Group', 'c', 'Block #2']);
});

test('the land grows by whole cells, never shrinks, and the grid follows it', async () => {
  const workshop = await testWorkshop();
  const run = async (name: string) => workshop.action(name)?.run();
  const growTo = (width: number, length: number) => {
    workshop.land.typedSize = { width, length, document: workshop.document };
    return run('terrain-size');
  };
  await expect(growTo(60, 70)).rejects.toThrow('shrinking could remove your work');
  await growTo(64, 64);
  expect([workshop.status, workshop.editor.canUndo]).toEqual([
    'Increase Width or Length to add walkable land.',
    false,
  ]);
  await growTo(64.2, 100);
  expect(workshop.document.data.bounds).toEqual({ minX: -32, maxX: 33, minZ: -32, maxZ: 68 });
  expect(wantedSize(workshop)).toEqual({ width: 65, length: 100 });
  // A grid of n cells has 2 (n + 1) lines of n segments.
  const lines = () =>
    Math.ceil(Math.sqrt((workshop.helpers?.grid?.geometry.getAttribute('position').count ?? 0) / 4));
  expect([lines(), ...(workshop.helpers?.grid?.position ?? [])]).toEqual([101, 0.5, 2.025, 18]);

  await run('terrain-expand');
  expect([footprint(workshop), lines()]).toEqual([{ width: 97, length: 132 }, 129]);
  Object.assign(workshop.land, { edge: 'west', distance: 300 });
  await expect(run('terrain-expand')).rejects.toThrow('Expansion needs 1–256 cells');

  await growTo(500, 400);
  expect(footprint(workshop)).toEqual({ width: 500, length: 400 });
  await expect(growTo(1e9, 400)).rejects.toThrow('Expanded terrain exceeds 262144 samples');
  await undo(workshop);
  expect(footprint(workshop)).toEqual({ width: 97, length: 132 });

  await edit(workshop, { action: 'terrain.paint', surface: 'sand', indices: [0] });
  workshop.tools.terrain.settings.surface = 'snow';
  await run('terrain-surface');
  expect(workshop.document.data.terrain.paint?.[0] ?? workshop.document.data.terrain.surface).toBe('snow');
  await undo(workshop);
  expect(workshop.document.data.terrain.paint?.[0]).toBe('sand');
});

test('only markers get a wireframe, which follows edits and is hidden in a playtest', async () => {
  const workshop = await testWorkshop();
  // The width of each wireframe, of 24 vertices.
  const markers = () => {
    const position = workshop.helpers!.markers.geometry.getAttribute('position');
    const xs = Array.from({ length: position.count }, (_, i) => position.getX(i));
    return xs.length === 0 ? [] : [xs.length / 24, Math.max(...xs) - Math.min(...xs)];
  };
  await edit(workshop, { action: 'spawn', object: object('block') });
  await edit(workshop, { action: 'spawn', object: object('start', { type: 'spawn', position: [8, 3, 8] }) });
  await edit(workshop, { action: 'manipulate', id: 'start', transform: { size: [3, 2, 1] } });
  expect(markers()).toEqual([1, 3]);
  await edit(workshop, { action: 'remove', id: 'start' });
  expect(markers()).toEqual([]);
  await undo(workshop);
  expect(markers()).toEqual([1, 3]);

  const authoring = workshop.helpers;
  await change(workshop, () => workshop.editor.play('empty'));
  expect(authoring?.parent).toBeNull();
  expect([workshop.helpers?.markers.visible, workshop.helpers?.grid?.visible]).toEqual([false, false]);
});

test('lighting replaces the legacy keys in one undo step; a refused value keeps the dialog open', async () => {
  const workshop = await testWorkshop();
  const legacy = { sky: 0x112233, light: 2 };
  await edit(workshop, { action: 'atmosphere', settings: legacy });
  await workshop.run('lighting');
  await expect(applyLighting(workshop, { fogNear: 400, fogFar: 300 })).rejects.toThrow('must exceed near');
  expect(workshop.dialog).toBe('lighting');
  await applyLighting(workshop, { exposure: 1.5 });
  expect([workshop.dialog, Object.keys(workshop.document.data.atmosphere ?? {})]).toEqual([
    undefined,
    ['lighting'],
  ]);
  expect(mapLighting(workshop)).toMatchObject({ background: 0x112233, sun: 2, exposure: 1.5 });
  await undo(workshop);
  expect(workshop.document.data.atmosphere).toEqual(legacy);
});
