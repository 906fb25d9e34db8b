import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { characterLibrary } from '#client/models/characters/library/characterLibrary.ts';
import { BUILT_APPLICATION } from '#client/models/characters/testing/stockCharacters.ts';
import { CHARACTER_MODELS, STOCK_CHARACTERS } from '#content/characters/characterModels.ts';
import { spawnRegistry } from '#game/sandbox/catalog/spawnRegistry.ts';
import { editGlb } from '#scene/modelFiles/editGlb.ts';
import { importCharacter } from './importCharacter.ts';

interface Gltf {
  animations: { name: string }[];
  nodes: { name?: string; mesh?: number; skin?: number; children?: number[] }[];
  scenes: [{ nodes: number[] }];
  images: object[];
  accessors: object[];
}

const casual = readFileSync(join(BUILT_APPLICATION, STOCK_CHARACTERS.casual.url));
const edited = (edit: (gltf: Gltf) => unknown = () => {}): ArrayBuffer =>
  new Uint8Array(editGlb(casual, (json) => edit(json as unknown as Gltf))).buffer;
const rename = (list: { name?: string }[], from: RegExp, name: string) =>
  Object.assign(list.find((item) => from.test(item.name ?? '')) ?? {}, { name });
const state = () => [characterLibrary.models.size, Object.keys(CHARACTER_MODELS), spawnRegistry.entries.size];

function addMeshCopies({ nodes, scenes }: Gltf): void {
  const skinned = nodes.filter(({ skin }) => skin !== undefined);
  for (let n = 0; n < 200; n++) for (const node of skinned) scenes[0].nodes.push(nodes.push({ ...node }) - 1);
}

test.each<[string | RegExp, () => ArrayBuffer]>([
  ['Choose a GLB up to 40 MB', () => new ArrayBuffer(40 * 1024 * 1024 + 1)],
  ['Choose a valid glTF 2 GLB', () => new ArrayBuffer(40 * 1024 * 1024)],
  ['Choose a valid glTF 2 GLB', () => new ArrayBuffer(3)],
  ['Use a self-contained GLB', () => edited((gltf) => (gltf.images = [{ uri: 'skin.png' }]))],
  ['The model file is damaged', () => edited((gltf) => (gltf.accessors = []))],
  [
    /needs Idle and Walk animation clips.*NPC Workshop/,
    () => edited(({ animations }) => rename(animations, /Idle/, 'Idle 02')),
  ],
  ['needs a visible skinned', () => edited(({ nodes }) => nodes.map((node) => delete node.skin))],
  ['exceeds the 300,000 vertex limit', () => edited(addMeshCopies)],
  [/NPC Workshop.*is missing bone:Neck/, () => edited(({ nodes }) => rename(nodes, /^Neck$/, 'Throat'))],
])('a refused file changes nothing: %s', async (reason, file) => {
  const before = state();
  await expect(importCharacter(file(), 'bad.glb')).rejects.toThrow(reason);
  expect(state()).toEqual(before);
});

test('a character is found by its clip aliases, scaled to 1.9 m and stood on the floor', async () => {
  const plain = CHARACTER_MODELS[await importCharacter(edited(), 'plain.glb')];
  const file = edited(({ animations, nodes, scenes }) => {
    rename(animations, /Walk/, 'Rig:Man_Wal-king');
    const root = { children: scenes[0].nodes, scale: [2, 2, 2], translation: [0, 100, 0] };
    scenes[0].nodes = [nodes.push(root) - 1];
  });
  const id = await importCharacter(file, 'Hero.GLB');
  const { scale = 0, floorOffset = 0, headHeight, animations } = CHARACTER_MODELS[id] ?? {};
  expect(animations?.walk).toBe('Rig:Man_Wal-king');
  expect((2 * scale) / STOCK_CHARACTERS.casual.scale).toBeCloseTo(1, 1);
  expect(floorOffset).toBeCloseTo((plain?.floorOffset ?? 0) - 100 * scale, 4);
  expect(headHeight).toBeCloseTo(1.587, 2);
  expect(spawnRegistry.get(`addon:${id}`)).toMatchObject({ label: 'Hero', kind: 'npc', modelId: id });
});

test('the eleventh import is refused before its file is read', async () => {
  while (characterLibrary.models.size < 10) await importCharacter(edited(), 'more.glb');
  await expect(importCharacter(new ArrayBuffer(0), 'x.glb')).rejects.toThrow('Ten local character imports');
});
