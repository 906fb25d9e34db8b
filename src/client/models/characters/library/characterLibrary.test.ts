import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest';
import {
  CHARACTER_MODELS,
  type CharacterDefinition,
  STOCK_CHARACTERS,
  STOCK_CLIPS,
} from '#content/characters/characterModels.ts';
import { PACKAGE_ISSUES } from '#content/packages/installedPackages.ts';
import { loadInstalledPackages } from '#content/packages/loadInstalledPackages.ts';
import { readAssetsWith } from '#scene/modelFiles/assetFiles.ts';
import { DEPLOY } from '#scene/modelFiles/deploy.ts';
import { editGlb } from '#scene/modelFiles/editGlb.ts';
import { MAX_MODEL_BYTES } from '#scene/modelFiles/outsideModel.ts';
import { guideFiles } from '#testing/moddingGuide.ts';
import { BUILT_APPLICATION, casualAsset, loadStockCharacters } from '../testing/stockCharacters.ts';
import { characterBones } from './characterBones.ts';
import { CharacterLibrary, characterLibrary } from './characterLibrary.ts';
import { skinnedMeshes } from './characterTemplate.ts';

const { casual } = STOCK_CHARACTERS;
const casualFile = () => readFileSync(join(BUILT_APPLICATION, casual.url));

beforeAll(loadStockCharacters);
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** Loads a new library with one more character, `ann`, whose folder has these files. */
async function loadWith(files: Record<string, Uint8Array>, fields: Partial<CharacterDefinition> = {}) {
  CHARACTER_MODELS.ann = { ...casual, id: 'ann', url: 'addons/ann/ann.glb', ...fields };
  onTestFinished(() => void delete CHARACTER_MODELS.ann);
  const fetched: string[] = [];
  vi.stubGlobal('fetch', async (url: string) => {
    fetched.push(url);
    const bytes = url.startsWith('assets/') ? casualFile() : files[url.replace('addons/ann/', '')];
    return bytes ? new Response(new Uint8Array(bytes)) : new Response('', { status: 404 });
  });
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const library = new CharacterLibrary();
  await Promise.all([library.load(), library.load()]);
  return { library, fetched, warnings: warn.mock.calls.map((call) => call.join(' ')) };
}

describe('loading', () => {
  const linkedTo = (uri: string) =>
    editGlb(casualFile(), (json) => Object.assign(json, { images: [{ uri }] }));

  test.each<[string, () => Uint8Array | undefined, string]>([
    ['missing', () => undefined, 'unavailable'],
    ['truncated', () => casualFile().subarray(0, 200_000), 'valid glTF'],
    ['oversized', () => new Uint8Array(MAX_MODEL_BYTES + 1), '40 MiB'],
    ['linked to another folder', () => linkedTo('%2E%2E/other/skin.png'), 'outside its folder'],
    ['linked to another host', () => linkedTo('https://example.com/skin.png'), 'outside its folder'],
  ])('a %s file costs only its character, with one warning', async (_name, create, reason) => {
    const file = create();
    const { library, fetched, warnings } = await loadWith(file ? { 'ann.glb': file } : {});
    expect([...library.models.keys()].sort()).toEqual(Object.keys(STOCK_CHARACTERS).sort());
    expect(fetched).toHaveLength(5);
    expect(warnings).toHaveLength(1);
    expect(warnings[0]).toMatch(/^Animated character ann unavailable; using procedural fallback\..*ann\.glb/);
    expect(warnings[0]).toContain(reason);
  });

  test("a package's character that can't be loaded is listed among the package issues", async () => {
    const pack = { id: 'crew', type: 'assets', version: '1.0.0', entry: 'crew.js', requires: [] };
    const source = {
      catalog: async () => [
        { ...pack, directory: 'assetpacks', folder: 'crew', characterModels: 'crew.json' },
      ],
      module: async () => ({ default: {} }),
      json: async (url: string) => (url.endsWith('crew.json') ? { cook: { url: 'cook.glb' } } : undefined),
    };
    await loadInstalledPackages(source, () => {});
    onTestFinished(() => loadInstalledPackages({ catalog: async () => [], module: async () => ({}) }));
    await loadWith({ 'ann.glb': casualFile() });
    expect(PACKAGE_ISSUES).toEqual([
      'Animated character cook unavailable; using procedural fallback. assetpacks/crew/cook.glb (assets:crew): The file is unavailable',
    ]);
  });

  test('a character borrows the stock clips that its file lacks, and plays them unless it names others', async () => {
    const file = editGlb(casualFile(), (json) => Object.assign(json, { animations: [] }));
    const { library } = await loadWith(
      { 'ann.glb': file },
      { animationSource: 'engine', animations: { sit: '' } },
    );
    const { def, clips } = library.models.get('ann')!;
    expect(clips).toHaveLength(11);
    expect(def.animations).toEqual({ ...STOCK_CLIPS, sit: '' });
  });

  test('a character pack replaces the files that it holds', async () => {
    const pack = JSON.stringify({ 'addons/ann/ann.glb': casualFile().toString('base64') });
    onTestFinished(readAssetsWith(async () => Buffer.from(pack)));
    DEPLOY.characterPack = 'pack.json';
    onTestFinished(() => void delete DEPLOY.characterPack);
    const { library, fetched } = await loadWith({});
    expect([library.has('ann'), fetched.length]).toEqual([true, 4]);
  });

  test.each(['thigh.L', 'thighL'])('the override "%s" finds a bone that the loader renamed', async (name) => {
    const file = editGlb(casualFile(), (json) => {
      for (const node of json.nodes as { name: string }[])
        if (node.name === 'UpperLegL') node.name = 'thigh.L';
    });
    const { library } = await loadWith(
      { 'ann.glb': file },
      { rig: 'humanoid-v1', bones: { UpperLegL: name } },
    );
    const { scene, def } = library.instantiate('ann')!;
    expect(characterBones(scene, def).UpperLegL?.userData.name).toBe('thigh.L');
  });

  test('the documented definition fits a file with the names in it', async () => {
    const file = editGlb(casualFile(), (json) => {
      const { nodes, animations } = json as Record<string, { name: string }[]>;
      for (const node of nodes ?? [])
        node.name = { Hips: 'pelvis', UpperLegL: 'thigh.l' }[node.name] ?? node.name;
      for (const clip of animations ?? []) clip.name = clip.name.replace(/.*_/, '');
    });
    const { robot } = JSON.parse(guideFiles('addons', 'content.md')['addons/guards/characters.json'] ?? '');
    const { library, warnings } = await loadWith(
      { 'robot.glb': file },
      { ...robot, url: `addons/ann/${robot.url}` },
    );
    expect([library.has('ann'), warnings]).toEqual([true, []]);
  });
});

test.each<[Partial<CharacterDefinition>, without: string, message: string]>([
  [
    { animations: { idle: casual.animations.idle } },
    'LowerLegR_end',
    'Character x is missing walk, joint:LowerLegR_end',
  ],
  [{}, 'FootL', 'Character x is missing bone:FootL'],
  [{ rig: 'humanoid-v1', bones: { Torso: 'Abdomen' } }, '', 'Character x is missing bone:Torso'],
  [
    { animationSource: 'engine' },
    'PalmL',
    'This skeleton cannot use engine default animations: missing PalmL',
  ],
  [{ scale: Number.NaN }, '', 'needs a positive scale'],
])('%j without "%s" is refused', (fields, without, message) => {
  const asset = casualAsset();
  if (without) asset.scene.getObjectByName(without)!.name = 'other';
  expect(() => characterLibrary.register({ ...casual, id: 'x', ...fields }, asset)).toThrow(message);
  expect(characterLibrary.has('x')).toBe(false);
});

test('an instance shares geometry, and owns its materials and one skeleton', () => {
  const [first, second] = [0, 1].map(() => skinnedMeshes(characterLibrary.instantiate('casual')!.scene));
  expect(first![0]!.geometry).toBe(second![0]!.geometry);
  expect(first![0]!.material).not.toBe(second![0]!.material);
  expect(new Set([...first!, ...second!].map(({ skeleton }) => skeleton)).size).toBe(2);
});
