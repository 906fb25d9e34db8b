import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { serializeDocument } from '#content/documents/documentText.ts';
import type { MapDocument, MapObject } from '#content/documents/mapDocument.ts';
import type { MapRequests } from '#content/projects/studioBridge.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { GameMode } from '#game/modes/gameMode.ts';
import { pressRight } from '../input/mouse.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { testWorkshop } from '../testing/testWorkshop.ts';
import { User } from '../testing/user.ts';
import { moveSelectionTo } from '../tools/gravityTool.ts';
import { blankMap } from './blankMap.ts';
import { change, edit } from './change.ts';
import {
  applyProperties,
  isDraftEdited,
  type PropertiesDraft,
  propertiesDraft,
  selectionLine,
  setDoorFields,
} from './properties.ts';
import { drill, members, objectById, select, selectedObject } from './selection.ts';
import { toggleSolid } from './selectionEdits.ts';

let workshop: MapWorkshop;
let user: User;

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  workshop = await testWorkshop();
  user = new User(workshop);
  await user.add(...['a', 'b', 'c'].map((id, x) => ({ id, position: [2 * x, 2.5, 0] as Vector3Tuple })));
});

describe('the selection', () => {
  test('nests groups, steps into them, and copies and removes them whole', async () => {
    select(workshop, 'a');
    await user.press('Ctrl+KeyG');
    expect(workshop.status).toMatch(/^Shift \+ click at least two/);
    for (const id of ['b', 'c']) {
      select(workshop, id, true);
      await user.press('Ctrl+KeyG');
    }
    const lines = [select, drill, drill].map((click) => {
      click(workshop, 'b');
      return selectionLine(workshop);
    });
    expect(lines).toEqual(['b · block · Group (3)', 'b · block · Group (2)', 'b · block']);
    select(workshop, 'c', true);
    expect(workshop.why('group')).toMatch(/^Group top-level items/);

    select(workshop, 'a');
    await workshop.run('duplicate');
    const places = () => members(workshop).map((id) => objectById(workshop, id)?.position);
    expect(places().map((place) => place?.[0])).toEqual([1, 3, 5]);
    // A typed position or rotation moves the whole group.
    Object.assign(propertiesDraft(workshop), { position: [11, 4, 0], yawDegrees: 90 });
    await applyProperties(workshop);
    expect(places()).toEqual([
      [11, 4, 0],
      [11, 4, -2],
      [11, 4, -4],
    ]);
    await user.press('Delete');
    expect([workshop.document.data.objects.length, selectionLine(workshop), workshop.status]).toEqual([
      3,
      'No object selected',
      'Ready',
    ]);
    select(workshop, 'a');
    await user.press('Ctrl+Shift+KeyG');
    expect([members(workshop), workshop.document.data.groups?.length]).toEqual([['a'], 1]);
  });

  test('says that a zone above the ground counts nobody, unless there is a floor in it', async () => {
    const zone = { id: 'zone', type: 'zone', size: [4, 3, 4], properties: { name: 'Camp' } } as const;
    await user.add({ ...zone, position: [12, 5, 12] });
    select(workshop, 'zone');
    const status = async (change: Partial<PropertiesDraft> = {}) => {
      Object.assign(propertiesDraft(workshop), change);
      await applyProperties(workshop);
      return workshop.status;
    };
    expect(await status()).toMatch(/^This zone counts nobody: its floor is 1.5 m above the ground/);
    expect(await status({ position: [12, 3.51, 12] })).toBe('Properties applied.');
    expect(await status({ position: [12, 5, 12] })).toMatch(/counts nobody/);
    await user.add({ id: 'floor', position: [13, 3.5, 13], size: [2, 0.4, 2] });
    expect(await status()).toBe('Properties applied.');
  });

  test('typed properties are applied before anything else changes the selection or its objects', async () => {
    const xOf = (id: string) => objectById(workshop, id)?.position[0];
    const typeX = (x: number): void => {
      propertiesDraft(workshop).position = [x, 2.5, 0];
    };
    select(workshop, 'a');
    await user.press('Digit2');
    typeX(8);
    pressRight(workshop);
    await expect.poll(() => workshop.selected).toBeUndefined();
    select(workshop, 'a');
    typeX(9);
    user.aim([2, 3, 0]);
    await user.click({ shiftKey: true });
    expect([xOf('a'), members(workshop)]).toEqual([9, ['a', 'b']]);
    typeX(10);
    await workshop.run('duplicate');
    expect([xOf('a'), selectedObject(workshop)?.position[0]]).toEqual([10, 11]);

    select(workshop, 'a');
    propertiesDraft(workshop).settings = '{';
    await user.click();
    expect(workshop.status).toMatch(/^The typed properties can't be applied. Correct them, or undo: /);
    expect([workshop.selected, propertiesDraft(workshop).settings]).toEqual(['a', '{']);
    await user.press('Ctrl+KeyZ');
    expect([xOf('a'), propertiesDraft(workshop).settings]).toEqual([10, '{}']);
  });

  test('an edit that changes nothing leaves the world, and what can be redone', async () => {
    select(workshop, 'a');
    propertiesDraft(workshop).position = [8, 2.5, 0];
    await applyProperties(workshop);
    await user.press('Ctrl+KeyZ');
    const { world } = workshop;
    propertiesDraft(workshop).settings = '{ }';
    await applyProperties(workshop);
    expect([workshop.world === world, workshop.editor.canRedo]).toEqual([true, true]);
    expect([workshop.status, isDraftEdited(workshop)]).toEqual(['Properties applied.', false]);
  });

  test('a click moves the selection with its typed rotation, and begins a terrain stroke at once', async () => {
    select(workshop, 'a');
    await user.press('Digit2');
    user.aim([6, 2, 6]);
    propertiesDraft(workshop).yawDegrees = 90;
    await user.click();
    expect(objectById(workshop, 'a')).toMatchObject({ position: [6, 2.51, 6], yaw: Math.PI / 2 });

    await user.press('Digit3');
    propertiesDraft(workshop).yawDegrees = 45;
    const click = user.click();
    expect(workshop.currentTool.stroke).toBeDefined();
    await user.release();
    await click;
    expect(workshop.currentTool.stroke).toBeUndefined();
  });

  test('is rotated, scaled and moved with its layout', async () => {
    await user.add({ id: 'gate', type: 'door', model: 'doors.gate', position: [2, 2.5, 0] });
    select(workshop, 'a');
    for (const id of ['c', 'gate']) select(workshop, id, true);
    workshop.scaleFactor = 2;
    for (const action of ['rotate', 'scale-selection', 'manipulate']) await workshop.run(action);
    expect(objectById(workshop, 'c')).toMatchObject({ position: [2, 3, -4], size: [2, 2, 2] });
    expect(objectById(workshop, 'gate')).toMatchObject({ size: [2, 2, 2], modelScale: 2 });
    await moveSelectionTo(workshop, [0, 3, 0]);
    expect(objectById(workshop, 'c')?.position).toEqual([0, 3, -8]);
  });

  test('takes exact values, and becomes a door that swings', async () => {
    select(workshop, 'a');
    const apply = () => workshop.report(() => applyProperties(workshop));
    Object.assign(propertiesDraft(workshop), { size: [1, 2, 0.1], position: [0, 3, 5], settings: '{' });
    await apply();
    expect([workshop.failed, objectById(workshop, 'a')?.size]).toEqual([true, [1, 1, 1]]);
    propertiesDraft(workshop).settings = '{}';
    await apply();
    await toggleSolid(workshop);
    expect(workshop.world?.groundHeight(0, 5)).toBe(2);
    await toggleSolid(workshop);

    setDoorFields(workshop, { hinge: 'right' });
    await workshop.run('convert-door');
    setDoorFields(workshop, { locked: true, openDegrees: 45 });
    await apply();
    await workshop.run('preview-door');
    user.wait(1);
    expect(workshop.world?.doors.require('a')).toMatchObject({
      fraction: 1,
      locked: true,
      properties: { hinge: 'right', openAngle: Math.PI / 4 },
    });

    // A map with this position could not be opened again.
    propertiesDraft(workshop).position = [0, 2e6, 0];
    await apply();
    expect([workshop.failed, objectById(workshop, 'a')?.position]).toEqual([true, [0, 3, 5]]);
  });
});

describe('files', () => {
  /** Installs a bridge, and returns the names of the requests that it gets. */
  function useBridge(requests: Partial<MapRequests>): string[] {
    const calls: string[] = [];
    const get = (_: object, name: keyof MapRequests) => async (text: string) => {
      calls.push(name);
      return requests[name]?.(text);
    };
    vi.stubGlobal('zembrickStudio', new Proxy({}, { get }));
    onTestFinished(() => void vi.unstubAllGlobals());
    return calls;
  }
  const fileOf = (change: (map: MapDocument) => void) => {
    const map = blankMap();
    change(map);
    return { text: serializeDocument(map), name: 'other.zbm' };
  };
  async function runAndAnswer(action: string, agree: boolean): Promise<void> {
    const running = workshop.run(action);
    workshop.question?.answer(agree);
    await running;
  }

  test('properties that were typed but not applied are left only after a question', async () => {
    const calls = useBridge({});
    select(workshop, 'a');
    workshop.editor.markSaved(serializeDocument(workshop.document as MapDocument));
    propertiesDraft(workshop).placeName = 'Tower';
    for (const action of ['new', 'open', 'import-bsp']) await runAndAnswer(action, false);
    expect([calls, workshop.selected]).toEqual([[], 'a']);
    propertiesDraft(workshop).placeName = '';
    await workshop.run('new');
    expect([calls, workshop.question]).toEqual([['newDocument'], undefined]);
  });

  test('typed properties are saved, and those that are refused stay typed', async () => {
    const saved: number[] = [];
    useBridge({
      save: async (text) => {
        saved.push(JSON.parse(text).data.objects[0].position[1]);
        return { name: 'a.zbm' };
      },
    });
    select(workshop, 'a');
    propertiesDraft(workshop).position = [0, 5, 0];
    await workshop.run('save');
    expect([workshop.status, workshop.drafts.edited]).toEqual(['Map saved.', false]);
    Object.assign(propertiesDraft(workshop), { position: [0, 9, 0], settings: '{' });
    await workshop.run('save');
    expect(workshop.status).toMatch(/^Map saved. The file lacks the typed properties: .*JSON/);
    expect([saved, propertiesDraft(workshop).settings, workshop.drafts.edited]).toEqual([[5, 5], '{', true]);
  });

  test('a map that fails to open leaves the open one and its file', async () => {
    const files = [
      { text: '{"magic":', name: 'cut.zbm' },
      fileOf((map) => map.dependencies.push({ key: 'mode:absent', version: '1.0.0' })),
    ];
    const calls = useBridge({ open: async () => files.shift() });
    const { document, world } = workshop;
    await runAndAnswer('open', false);
    for (const reason of [/JSON/, /absent/]) {
      await runAndAnswer('open', true);
      expect(workshop.status).toMatch(reason);
    }
    expect([calls, workshop.name]).toEqual([['open', 'open'], 'Untitled.zbm']);
    expect([workshop.document === document, workshop.world === world, workshop.working]).toEqual([
      true,
      true,
      false,
    ]);
  });

  test('a map opens with other versions of the packages that it uses, and without those that it used', async () => {
    const [npc, ui] = ['addon:npc', 'addon:ui'].map((key) => ({ key, version: '1.0.0' }));
    const removed = ['assets:removed', 'addon:removed'].map((key) => ({ ...npc, key }));
    const saved = { dependencies: [npc, { ...ui, version: '7.0.0' }, ...removed] };
    const file = fileOf((map) => Object.assign(map, saved));
    useBridge({ open: async () => file });
    await runAndAnswer('open', true);
    expect([workshop.status, workshop.editor.dirty]).toEqual(['Map opened.', false]);
    // Otherwise nothing more of such a package could be placed.
    const version = expect.not.stringMatching('1.0.0');
    expect(workshop.document.dependencies).toEqual([{ ...npc, version }, ui]);
  });

  test('a map opens although its packs have lost models, and keeps what showed them', async () => {
    const files = {
      'assetpacks/garden/manifest.json': '{ "id": "garden", "version": "1.1.0", "entry": "index.js" }',
      'assetpacks/garden/index.js': 'export default { assets: {} };',
    };
    workshop = await testWorkshop({ files });
    const place = { position: [5, 3, 0], size: [2, 2, 1], yaw: 0, color: 0 } satisfies Partial<MapObject>;
    const bench: MapObject = { id: 'bench', type: 'prop', asset: 'garden:bench', ...place };
    const gate: MapObject = { id: 'gate', type: 'door', model: 'doors.gate', ...place };
    const file = fileOf((map) => {
      map.data.objects.push(bench, gate);
      map.compatibility = { apis: { ...map.compatibility.apis, modelDoors: 1 } };
    });
    useBridge({ open: async () => file });
    await workshop.run('open');
    expect(workshop.status).toMatch(/^Map opened. .*garden:bench, doors.gate/);
    const shown = () => [workshop.world?.doors.list.length, workshop.world?.map.solidsAt(5, 0).length];
    expect(shown()).toEqual([1, 2]);
    for (const { id } of [gate, bench]) {
      select(workshop, id);
      for (const key of ['Delete', 'Ctrl+KeyZ']) await new User(workshop).press(key);
    }
    expect([workshop.document.data.objects, workshop.failed]).toEqual([[bench, gate], false]);
    expect(shown()).toEqual([1, 2]);
  });

  test('no edit slips in during a save, and a cancelled one saves nothing', async () => {
    let answer = (_: { name: string } | undefined): void => {};
    useBridge({ save: () => new Promise((resolve) => (answer = resolve)) });
    for (const saved of [undefined, { name: 'a.zbm' }]) {
      const saving = workshop.run('save');
      await workshop.run('undo');
      expect(workshop.status).toBe('Wait for the current Studio operation');
      answer(saved);
      await saving;
      expect(workshop.failed).toBe(false);
      expect(workshop.editor.dirty).toBe(!saved);
    }
  });

  test('a saved map is unsaved again once its file is gone or another version', async () => {
    const save = vi.fn(async () => ({ name: 'a.zbm' }));
    useBridge({ save });
    await workshop.run('save');
    expect(workshop.editor.dirty).toBe(false);
    save.mockRejectedValueOnce(new Error('Map was moved or removed. Use Save As.'));
    await workshop.run('save');
    expect([workshop.status, workshop.editor.dirty]).toEqual([
      'Map was moved or removed. Use Save As.',
      true,
    ]);
  });

  test('an import is unsaved, has no file, and shows its report', async () => {
    const file = fileOf(({ data }) => Object.assign(data, { spawn: [4, 2, 4], importReport: { doors: 2 } }));
    const calls = useBridge({ importBsp: async () => file });
    await runAndAnswer('import-bsp', true);
    expect([calls, workshop.editor.dirty, workshop.dialog]).toEqual([
      ['importBsp', 'newDocument'],
      true,
      'import-report',
    ]);
    expect(workshop.world?.player?.pos.toArray()).toEqual([4, 4, 4]);
  });
});

test('markers change the running world, and with it the modes that the map supports', async () => {
  const { world } = workshop;
  const mode = world?.modes.empty as typeof GameMode;
  const needs = vi.spyOn(mode, 'missingOn').mockImplementation((map) => map.missing(['gate']));
  onTestFinished(() => needs.mockRestore());
  const missing = () => workshop.playtestModes.find(({ id }) => id === 'empty')?.missing;
  await user.add(
    { id: 'spawn', type: 'spawn', position: [4, 3, 0] },
    { id: 'gate', type: 'point', position: [5, 2, 0], properties: { name: 'gate' } },
    { id: 'yard', type: 'zone', position: [0, 3, 0], properties: { name: 'yard' } },
  );
  expect(workshop.world).toBe(world);
  expect(world?.map).toMatchObject({ spawnPoints: [{ x: 4, y: 3, z: 0 }], zones: [{ name: 'yard' }] });
  expect(missing()).toEqual([]);
  await edit(workshop, { action: 'configure', id: 'gate', properties: { name: 'door' } });
  expect(missing()).toEqual(['gate']);
});

test('keys that are pressed while the world is rebuilt wait for their turn', async () => {
  const { world } = workshop;
  for (const light of [2, 3, 4]) await edit(workshop, { action: 'atmosphere', settings: { light } });
  expect(workshop.world).not.toBe(world);
  const keys = ['Ctrl+KeyZ', 'Ctrl+KeyZ', 'Ctrl+KeyZ', 'Ctrl+KeyY', 'Digit3'];
  for (const key of keys) void user.press(key);
  await vi.waitFor(() => expect(workshop.tool.mode).toBe('terrain'), { timeout: 20_000 });
  expect(workshop.document.data.atmosphere).toEqual({ light: 2 });
  expect(workshop.failed).toBe(false);
});

test('a map of several kilometres shows its blocks and doors, also after an edit', async () => {
  const map = blankMap();
  Object.assign(map.data.terrain, { cell: 64, origin: [-2048, 2, -2048] });
  map.data.bounds = { minX: -2048, maxX: 2048, minZ: -2048, maxZ: 2048 };
  await change(workshop, () => workshop.editor.open(map));
  await user.add({ id: 'block', position: [9, 2.5, 0] });
  await user.add({ id: 'door', type: 'door', position: [0, 3, 9], size: [1, 2, 0.1] });
  expect([workshop.world?.groundHeight(9, 0), workshop.world?.doors.list.length]).toEqual([3, 1]);
});

test('a playtest refuses edits, and Stop returns to the map and the view', async () => {
  expect([workshop.playtestMode, workshop.playtestModes.find(({ id }) => id === 'war')?.missing]).toEqual([
    expect.not.stringMatching(/war|studioAuthoring|^$/),
    expect.arrayContaining(['bases']),
  ]);
  user.aim([0, 2, 0], [5, 9, 5]);
  const { document } = workshop;
  const eye = workshop.stage.camera.position.clone();
  // The first playable mode has a spawn menu, which needs a page.
  workshop.playtestMode = 'empty';
  await workshop.run('play');
  select(workshop, 'a');
  for (const key of ['Delete', 'KeyN', 'Digit3', 'Escape', 'Ctrl+KeyZ']) await user.press(key);
  expect([workshop.status, workshop.movement, workshop.tool.mode]).toEqual([
    'Stop playtest and wait before editing',
    'noclip',
    'spawn',
  ]);
  user.wait(1, 'KeyW');
  await workshop.run('stop');
  user.wait(0);
  expect([workshop.document === document, workshop.stage.camera.position]).toEqual([true, eye]);
  expect(workshop.world?.player?.item.id).toBe('creatorTool');
  expect(workshop.stage.scene.children.filter(({ name }) => name === 'world')).toHaveLength(1);
});
