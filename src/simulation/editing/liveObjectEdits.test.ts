/*
 * Checks that props and blocks edited in place leave the running world equal to one rebuilt from
 * the edited document. The tests open a RuntimeEditor on a small map; its `prepare` callback
 * builds the map and physics and hands them to `liveObjectEdits`. Edits then go through `execute`
 * or `history`, and the tests compare blocks, chunks, collider counts and the identity of the
 * world. The same world object means that the edit was patched in, a different one that the world
 * was rebuilt. Fetching and model parsing are mocked before each test, so that disposed models can
 * be recorded by URL.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { EditorCommand, SingleCommand } from '#content/documents/editorCommand.ts';
import type { MapDocument, MapObject, MapObjectType } from '#content/documents/mapDocument.ts';
import { newMap } from '#content/documents/newDocument.ts';
import { setAssetFiles } from '#content/packages/assetTable.ts';
import { mulberry32 } from '#core/random.ts';
import { BoxGeometry, Group, Mesh, MeshStandardMaterial, ModelLoader } from '#scene/three.ts';
import type { BuiltMap } from '../map/builtMap.ts';
import { documentMapDefinition } from '../map/document/documentMapDefinition.ts';
import { buildMap } from '../map/mapCatalogue.ts';
import { blocksOf } from '../physics/staticBlocks.ts';
import { loosePhysics } from '../physics/testing/looseWorld.ts';
import { type EditedWorld, liveObjectEdits } from './liveObjectEdits.ts';
import { RuntimeEditor } from './runtimeEditor.ts';
import type { StudioRuntime } from './studioRuntime.ts';

const footprint = [{ x0: -1, x1: 1, z0: -1, z1: 1, ranges: [[0, 2]] }] as const;
const creator = { label: 'Crate', size: [2, 2, 2], offset: [0, 0, 0], footprint } as const;
/** The URLs of the disposed models. */
let freed: string[];

beforeEach(() => {
  freed = [];
  const asset = (url: string) => ({ type: 'model', url, creator });
  const assets = ['crate', 'lamp'].map((name) => [`a:${name}`, asset(name)] as const);
  setAssetFiles(new Map(assets), new Map());
  // Each model file holds its own URL.
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url) => new Response(String(url)));
  // Decoding the fetched body gives back the URL, which tells the dispose listener whose geometry
  // was freed.
  vi.spyOn(ModelLoader.prototype, 'parseAsync').mockImplementation(async (file) => {
    const url = new TextDecoder().decode(file as ArrayBuffer);
    const geometry = new BoxGeometry();
    geometry.addEventListener('dispose', () => freed.push(url));
    return { scene: new Group().add(new Mesh(geometry, new MeshStandardMaterial())) } as never;
  });
});
afterEach(() => {
  vi.restoreAllMocks();
  // The asset table isn't a mock, so `restoreAllMocks` leaves it filled and it has to be emptied
  // here.
  setAssetFiles(new Map(), new Map());
});

interface TestRuntime extends StudioRuntime {
  readonly world: EditedWorld;
}

async function prepare(document: MapDocument): Promise<TestRuntime> {
  const scene = new Group();
  const map = await buildMap(documentMapDefinition(document), scene);
  const { physics } = await loosePhysics(map);
  // The tests and `liveObjectEdits` share this one object, so whatever a commit adds or removes
  // shows up in `runtime.world`.
  const world = { map, scene, physics, cullT: 1 };
  return {
    world,
    activate: () => {},
    dispose: () => physics.dispose(),
    preparePatch: liveObjectEdits(world, document),
  };
}

/**
 * The objects passed here belong to the document that the world is built from, so changing one of
 * them later forces a rebuild.
 */
async function open(...objects: MapObject[]): Promise<RuntimeEditor<TestRuntime>> {
  const map = newMap({ size: 32 });
  map.data.objects = objects;
  const editor = new RuntimeEditor(map, { authorize: () => true, prepare });
  await editor.initialize();
  return editor;
}

/**
 * `more` is spread last and can override any default, even a prop's asset. For other types the
 * asset line spreads `false`, which adds nothing.
 */
const object = (id: string, type: MapObjectType = 'block', more: Partial<MapObject> = {}): MapObject => ({
  id,
  type,
  position: [0, 1, 0],
  size: [2, 2, 2],
  yaw: 0,
  color: 0xffffff,
  ...(type === 'prop' && { asset: 'a:crate' }),
  ...more,
});
const spawn = (...given: Parameters<typeof object>): SingleCommand => ({
  action: 'spawn',
  object: object(...given),
});

const worldOf = ({ runtime }: RuntimeEditor<TestRuntime>): EditedWorld => {
  if (!runtime) throw new Error('There is no world');
  return runtime.world;
};
/**
 * Sorted, because a patched map can hold the same blocks in another order than a rebuilt one.
 */
const standing = (map: BuiltMap): string[] => [...blocksOf(map)].map((block) => JSON.stringify(block)).sort();
const colliders = ({ physics }: EditedWorld): number => physics?.rw.colliders.len() ?? 0;

it('matches a full rebuild after every edit, and releases everything on undo', async () => {
  const random = mulberry32(3);
  const pick = <Item>(...items: Item[]): Item => items[Math.floor(random() * items.length)] as Item;
  // With only five ids, random edits often hit an id that is taken or absent, so accepted and
  // rejected commands both occur.
  const ids = ['a', 'b', 'c', 'd', 'e'];
  const randomPosition = (): MapObject['position'] => [random() * 30 - 15, random() * 4, random() * 30 - 15];
  // `pick` chooses a function and the final call runs it, so random values are drawn only for the
  // chosen kind of edit.
  const edit = (): SingleCommand =>
    pick<() => SingleCommand>(
      () =>
        spawn(pick(...ids), pick('block', 'prop'), {
          position: randomPosition(),
          asset: pick('a:crate', 'a:lamp'),
        }),
      () => ({
        action: 'manipulate',
        id: pick(...ids),
        transform: { position: randomPosition(), yaw: random() },
      }),
      () => ({ action: 'configure', id: pick(...ids), properties: { [pick('solid', 'walkable')]: false } }),
      () => ({ action: 'remove', id: pick(...ids) }),
    )();

  const editor = await open(object('old'));
  const world = worldOf(editor);
  // The chunks are copied because patches push to and splice the same array.
  const before = { text: editor.saved, chunks: [...world.map.chunks], colliders: colliders(world) };
  let [done, told] = [0, 0];
  world.map.solidIndex.watch(() => told++);
  for (let step = 0; step < 200; step++) {
    const command = pick<EditorCommand>(edit(), { action: 'batch', commands: [edit(), edit()] });
    try {
      await editor.execute(command);
      done++;
    } catch {
      // Rejected: duplicate or unknown id.
    }
    expect(editor.runtime?.world).toBe(world);
    const rebuilt = await buildMap(documentMapDefinition(editor.snapshot()));
    expect(standing(world.map)).toEqual(standing(rebuilt));
    // A chunk with a parent is attached to the scene, which `standing` can't show.
    expect(world.map.chunks.every(({ parent }) => parent !== null)).toBe(true);
    expect(world.map.def.mapDocument).toBe(editor.document);
  }
  // Guards against a run in which nearly every command is rejected and the comparisons above prove
  // little.
  expect(done).toBeGreaterThan(50);
  // Each commit notifies the index once, however many objects it touches: a batch of two edits
  // counts as one in both numbers.
  expect(told).toBe(done);
  while (await editor.history('undo'));
  expect(editor.runtime?.world).toBe(world);
  expect([editor.editor.serialize(), editor.dirty]).toEqual([before.text, false]);
  expect([world.map.chunks, colliders(world)]).toEqual([before.chunks, before.colliders]);
  // Both entries come from `old`, as a map without objects has none.
  expect(standing(world.map)).toHaveLength(2);
});

// The first two cases change only objects, but no patch added `old`, and a door is neither a prop
// nor a block. The light and the ground lie outside the objects, so they fail the earlier
// comparison of the remaining data.
it.each<[string, SingleCommand]>([
  ['a block that was there before', { action: 'manipulate', id: 'old', transform: { yaw: 1 } }],
  ['a door', spawn('d', 'door', { size: [1, 2, 0.1] })],
  ['the light', { action: 'atmosphere', settings: { light: 2 } }],
  ['the ground', { action: 'terrain', samples: [{ index: 0, height: 1 }] }],
])('builds a new world for a change of %s', async (_, command) => {
  const editor = await open(object('old'));
  const world = worldOf(editor);
  await editor.execute(command);
  expect(worldOf(editor)).not.toBe(world);
});

it('disposes a model with its last instance', async () => {
  const editor = await open(object('old', 'prop'));
  await editor.execute({
    action: 'batch',
    commands: ['a', 'b'].map((id) => spawn(id, 'prop', { asset: 'a:lamp' })),
  });
  await editor.execute(spawn('c', 'prop'));
  await editor.execute({ action: 'remove', id: 'a' });
  await editor.execute({ action: 'remove', id: 'c' });
  // Both models are still in use: `b` holds the lamp, and `old` holds the crate that `c` shared.
  expect(freed).toEqual([]);
  // Moving `b` removes and adds it in one patch. The new instance is staged before the old one is
  // released, so the lamp's use never drops to zero.
  await editor.execute({ action: 'manipulate', id: 'b', transform: { yaw: 1 } });
  expect(freed).toEqual([]);
  await editor.execute({ action: 'remove', id: 'b' });
  expect(freed).toEqual(['lamp']);
  await editor.history('undo');
  // The crate is fetched once for `old` and reused for `c`. The lamp is fetched once for `a` and
  // `b` together, and again when undo brings `b` back after its disposal.
  expect(vi.mocked(fetch).mock.calls).toEqual([['crate'], ['lamp'], ['lamp']]);
});

it('changes nothing when a model or a collider fails', async () => {
  const editor = await open();
  const world = worldOf(editor);
  const [chunks, bodies] = [[...world.map.chunks], colliders(world)];
  // Puts a valid block before the failing command, so a failure must also take back the work
  // already done for `a`.
  const both = (last: SingleCommand): EditorCommand => ({ action: 'batch', commands: [spawn('a'), last] });
  await expect(editor.execute(both(spawn('b', 'prop', { asset: 'a:gone' })))).rejects.toThrow(
    'Missing or unsupported Creator model: a:gone',
  );
  vi.mocked(ModelLoader.prototype.parseAsync).mockRejectedValueOnce(new Error('404'));
  await expect(editor.execute(both(spawn('b', 'prop')))).rejects.toThrow('404');
  const physics = world.physics as NonNullable<typeof world.physics>;
  // Taken before the spy replaces the method, so that the first mocked call can still create real
  // colliders for `a`.
  const add = physics.addStaticKit.bind(physics);
  vi.spyOn(physics, 'addStaticKit')
    .mockImplementationOnce(add)
    .mockImplementationOnce(() => {
      throw new Error('No room');
    });
  await expect(editor.execute(both(spawn('b')))).rejects.toThrow('No room');
  expect([world.map.chunks, colliders(world), standing(world.map)]).toEqual([chunks, bodies, []]);
  expect([editor.document.data.objects, editor.busy]).toEqual([[], false]);
  // The crate whose parsing failed once now loads, and the id `a` is still free, so the failures
  // left nothing behind that blocks a retry.
  await editor.execute(both(spawn('b', 'prop')));
  expect(worldOf(editor)).toBe(world);
});
