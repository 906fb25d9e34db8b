/*
 * Runs the library against a stubbed `fetch` that hands out queued responses, so each test decides
 * what successive downloads bring. The cases follow a model from its definition through loading
 * and copying to disposal. They also cover files that are refused and a disposal in the middle of
 * a load.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { editGlb } from './modelFiles/editGlb.ts';
import { ObjectModelLibrary } from './objectModelLibrary.ts';
import { disposeObjectModel } from './sharedResources.ts';
import { box, glbOf } from './testing/glbFile.ts';
import { Box3, type Mesh, type Object3D } from './three.ts';

const file = await glbOf({ geometry: box(1, 1, 1), material: { name: 'paint' } });
const meshOf = (root: Object3D) => root.getObjectByProperty('isMesh', true) as Mesh;

function setUp(...responses: (Uint8Array | undefined)[]) {
  const fetch = vi.fn(async () => {
    // Each request uses up one response; an `undefined` entry or an empty queue answers 404.
    const body = responses.shift();
    return body ? new Response(new Uint8Array(body)) : new Response(null, { status: 404 });
  });
  vi.stubGlobal('fetch', fetch);
  const library = new ObjectModelLibrary();
  library.define('pkg', 'pkg.crate', { apiVersion: 1, url: 'crate.glb', scale: 2, offset: [0, 1, 0] });
  return { library, fetch };
}
afterEach(() => void vi.unstubAllGlobals());

test('copies are placed by the definition, own their materials, and share geometry until the library is disposed', async () => {
  const { library, fetch } = setUp(file);
  // `loadAll` finds the first call's load still pending and waits for it, hence a single request.
  await Promise.all([library.load('pkg.crate'), library.loadAll()]);
  expect(fetch).toHaveBeenCalledOnce();
  const [first, second] = [library.instance('pkg.crate'), library.instance('pkg.crate')];
  // Scale comes before offset: a top at y = 1 goes to 2 and then to 3, while a side at x = 0.5
  // ends at 1.
  expect(new Box3().setFromObject(first).max.toArray()).toEqual([1, 3, 1]);
  expect(meshOf(first).material).not.toBe(meshOf(second).material);

  const freed = vi.fn();
  meshOf(second).geometry.addEventListener('dispose', freed);
  disposeObjectModel(first);
  expect(freed).not.toHaveBeenCalled();
  library.dispose();
  // Disposing the library lifts the protection from the shared geometry, so the listener on the
  // copy's mesh hears it now.
  expect(freed).toHaveBeenCalledOnce();
  expect(() => library.instance('pkg.crate')).toThrow('Object model is not loaded: pkg.crate');
  expect(() => library.define('pkg', 'pkg.other', {})).toThrow('Object model library is closed');
  await expect(library.load('pkg.crate')).rejects.toThrow('Unknown or disposed object model: pkg.crate');
});

// The oversized body is one byte above the limit of 41,943,040.
test.each([
  ['missing', undefined, 'Could not load object model: pkg.crate'],
  ['truncated', file.slice(0, 200), 'GLB'],
  ['oversized', new Uint8Array((40 << 20) + 1), 'Object GLB exceeds 40 MiB'],
  ['skinned', editGlb(file, (json) => Object.assign(json, { skins: [{ joints: [0] }] })), 'unskinned GLBs'],
])('a %s file is refused, and the next load tries again', async (_, bad, message) => {
  // The first load uses up the bad response, which leaves the intact file for the second.
  const { library } = setUp(bad, file);
  await expect(library.loadAll()).rejects.toThrow(message);
  await library.load('pkg.crate');
  expect(library.isLoaded('pkg.crate')).toBe(true);
});

test('a load that outlives the library stores nothing', async () => {
  const { library } = setUp(file);
  const load = library.load('pkg.crate');
  // The template is stored only after several awaits, so this disposal comes first.
  library.dispose();
  await expect(load).rejects.toThrow('Object model library was disposed during loading');
  expect(library.isLoaded('pkg.crate')).toBe(false);
});
