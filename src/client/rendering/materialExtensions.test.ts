/*
 * Checks how shader edits are chained onto a material's hook and taken off again. No WebGL is
 * needed: the fake extensions append their ids to a string, so that the string shows which edits
 * ran and in what order. The tests share one table of active flags, which is reset before each of
 * them along with the mesh and its material.
 */
import { beforeEach, expect, test } from 'vitest';
import { Group, Mesh, MeshBasicMaterial, MeshStandardMaterial, type WebGLRenderer } from '#scene/three.ts';
import { MaterialExtensions, type Shader } from './materialExtensions.ts';

/**
 * Empty objects will do, because renderers are only compared by identity.
 */
const [renderer, other] = [{}, {}] as WebGLRenderer[];
const active = { a: true, b: true };
const extension = (id: 'a' | 'b') => ({
  id,
  active: () => active[id],
  compile: (shader: Shader) => {
    shader.fragmentShader += id;
  },
});
const registry = (owner = renderer!) => {
  const extensions = new MaterialExtensions(owner);
  extensions.add(extension('a'));
  extensions.add(extension('b'));
  return extensions;
};
/**
 * Stands in for the renderer, which calls the hook when it builds a program.
 */
const compiled = (material: MeshStandardMaterial, by = renderer!) => {
  const shader = { fragmentShader: '' } as Shader;
  material.onBeforeCompile(shader, by);
  return shader.fragmentShader;
};

let material: MeshStandardMaterial;
let mesh: Mesh;
beforeEach(() => {
  Object.assign(active, { a: true, b: true });
  material = new MeshStandardMaterial();
  mesh = new Mesh(undefined, material);
});

test('extensions follow the material’s own hook in their order', () => {
  const own = (shader: Shader) => {
    shader.fragmentShader += 'own ';
  };
  material.onBeforeCompile = own;
  const extensions = registry();
  extensions.prepareFrame()?.(mesh);
  expect(compiled(material)).toBe('own ab');

  const key = material.customProgramCacheKey();
  // The mesh isn't prepared again: the installed hook reads the list of active extensions when it
  // runs.
  active.a = false;
  extensions.prepareFrame();
  expect(compiled(material)).toBe('own b');
  expect(material.customProgramCacheKey()).not.toBe(key);

  active.b = false;
  expect(extensions.prepareFrame()).toBeUndefined();
  expect(material.onBeforeCompile).toBe(own);
  // The key method was inherited, so restoring it means deleting the own property, not assigning
  // the old function.
  expect(Object.hasOwn(material, 'customProgramCacheKey')).toBe(false);
});

test('materials share a program exactly when their hooks are the same', () => {
  const hook = (x: number) => (shader: Shader) => {
    shader.fragmentShader += x;
  };
  // Both hooks have the same source text and differ only in the captured number, so a key made
  // from the text alone couldn't tell them apart.
  const same = hook(1);
  const keys = [same, same, hook(2)].map((onBeforeCompile) => {
    const each = Object.assign(new MeshStandardMaterial(), { onBeforeCompile });
    registry().prepareFrame()?.(new Mesh(undefined, each));
    return each.customProgramCacheKey();
  });
  expect(keys[0]).toBe(keys[1]);
  expect(keys[0]).not.toBe(keys[2]);
});

test('only lit materials of meshes are touched, and given back whole', () => {
  const unlit = new MeshBasicMaterial();
  const extensions = registry();
  const prepare = extensions.prepareFrame();
  for (const object of [mesh, new Mesh(undefined, [unlit, material]), new Group()]) prepare?.(object);
  expect(Object.hasOwn(unlit, 'onBeforeCompile')).toBe(false);
  extensions.dispose();
  expect(Object.hasOwn(material, 'onBeforeCompile')).toBe(false);
});

test('two stages that share a material each add their own code, in whatever order they end', () => {
  const [first, second] = [registry(), registry(other)];
  first.prepareFrame()?.(mesh);
  second.prepareFrame()?.(mesh);
  expect([compiled(material), compiled(material, other)]).toEqual(['ab', 'ab']);
  // The second registry's hook now wraps the first one's, which therefore stays in the chain and
  // must fall silent.
  first.dispose();
  expect([compiled(material), compiled(material, other)]).toEqual(['', 'ab']);
  // Wraps the material once more; the silenced hook further in must not add its code a second
  // time.
  first.prepareFrame()?.(mesh);
  expect([compiled(material), compiled(material, other)]).toEqual(['ab', 'ab']);
});
