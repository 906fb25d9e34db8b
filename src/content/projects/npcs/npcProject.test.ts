/*
 * Takes NPC projects through the lenient draft reader, the strict validator and the exporter, and
 * pins down what each accepts. `guard` builds a project around one NPC with an embedded model, and
 * `installed` around one that uses an installed character. Both take fields to override, so a case
 * differs from a valid project just in what it tests. The two tables of messages mark the border
 * between the readers: the first holds what cannot even be opened, the second what can be saved
 * but not exported.
 */
import fc from 'fast-check';
import { expect, it, test } from 'vitest';
import { STOCK_CLIPS } from '#content/characters/characterModels.ts';
import { HUMANOID_JOINTS } from '#content/characters/humanoidBones.ts';
import { exportNpcFiles, npcPackage } from './exportNpcs.ts';
import { NPC_BEHAVIORS, newNpc, newNpcProject } from './npcProject.ts';
import { readNpcProjectDraft, validateNpcProject } from './readNpcProject.ts';
import { describedModel, GUARD, projectOf } from './testing/npcFixtures.ts';

/**
 * The three extra nodes are the ones that `fitsEngineClips` asks for besides the joints, so this
 * model can use either animation source.
 */
const STOCK_SKELETON = describedModel([...HUMANOID_JOINTS, 'Body', 'LowerLegL_end', 'LowerLegR_end']);
const guard = (fields: object) => projectOf({ ...GUARD, ...fields });
const installed = (fields: object) => projectOf({ ...newNpc({ label: 'Bob' }), ...fields });

function exported(project: unknown) {
  const { files } = exportNpcFiles(project);
  const json = (path: string) =>
    JSON.parse((files.find((file) => file.path === path) as { text: string }).text);
  return { paths: files.map(({ path }) => path), json };
}

it('validates a new project, but packages it only with details', () => {
  const project = newNpcProject();
  expect(validateNpcProject(project).npcs[0]?.animations).toEqual(STOCK_CLIPS);
  // Validation fills in animations on a copy, so the project passed in must still equal a new one.
  expect(project).toEqual(newNpcProject());
  for (const build of [npcPackage, exportNpcFiles])
    expect(() => build(project)).toThrow('Complete package details');
  // Only an explicit `packageConfigured: false` holds a package back; a project without the field
  // is exported. The missing version becomes 1.0.0 in the manifest and in the NPC file.
  const { packageConfigured: _, version: _version, ...unmarked } = project;
  const { json } = exported(unmarked);
  expect(json('manifest.json')).not.toHaveProperty('requires');
  expect([json('manifest.json').version, json('npcs.json').version]).toEqual(['1.0.0', '1.0.0']);
});

it('exports a body and a role for each NPC, and a character for each model', () => {
  const soldier = { ...GUARD, behavior: 'soldier', health: 250, speed: 2, yaw: 90, equipment: ['glock'] };
  const { paths, json } = exported(projectOf(soldier, newNpc({ modelId: 'suit' })));
  expect(paths.join(' ')).toBe(
    'manifest.json package.json characters.json npcs.json index.js README.md models/guard.glb',
  );
  expect(json('manifest.json')).toMatchObject({
    characterModels: 'characters.json',
    requires: ['addon:npc'],
  });
  // The comparison is exact, so the second NPC, which uses an installed model, must add no
  // character of its own. The yaw of 90 degrees is written in radians, as π/2.
  expect(json('characters.json')).toEqual({
    'my-npcs.guard.model': {
      id: 'my-npcs.guard.model',
      label: 'Guard',
      url: 'models/guard.glb',
      rig: 'humanoid-v1',
      bones: expect.objectContaining({ Hips: 'Hips', LowerLegL_end: 'FootL' }),
      scale: 2,
      floorOffset: 0.5,
      headHeight: 1.2,
      animations: GUARD.animations,
      required: ['idle', 'walk', 'run'],
      animationSource: 'included',
      yaw: Math.PI / 2,
      pitch: 0,
      roll: 0,
    },
  });
  expect(json('npcs.json')).toMatchObject({
    bodies: { 'my-npcs.guard.body': { health: 250 } },
    roles: {
      'my-npcs.guard': {
        extends: 'soldier',
        speed: 2,
        look: { model: 'my-npcs.guard.model' },
        loadout: ['glock'],
      },
      'my-npcs.character': { behaviors: [], reaction: 'flee', look: { model: 'suit', outfit: [] } },
    },
  });
});

test.each(['hind.L', 'hindL'])("resolves the bone %s to the file's own name", (bone) => {
  const model = describedModel(HUMANOID_JOINTS.map((joint) => joint.replace('UpperLegL', 'hind.L')));
  // `hindL` is the loader's spelling of `hind.L`, and both must resolve to the file's.
  // `animation_3` is the name that `describeNpcModel` gives to a fourth clip without one.
  const fields = { model, bones: { UpperLegL: bone }, animations: { idle: 'animation_3' } };
  expect(validateNpcProject(guard(fields)).npcs[0]?.bones.UpperLegL).toBe('hind.L');
});

it('lets the stock clips win for engine animations', () => {
  // The guard has clip assignments of its own, and the stock ones must replace them here.
  const project = guard({ model: STOCK_SKELETON, animationSource: 'engine' });
  expect(validateNpcProject(project).npcs[0]?.animations).toEqual(STOCK_CLIPS);
});

it('gives the same package when settings are validated, saved and read again', () => {
  // JSON writes -0 as 0, and `toEqual` tells the two apart, so `|| 0` removes -0 beforehand. The
  // range goes past a full turn both ways.
  const angle = fc.double({ min: -720, max: 720, noNaN: true }).map((degrees) => degrees || 0);
  // Each combination must be exportable, since a throw fails the property. Health and speed
  // therefore stay within their limits, and equipment stops at 12 items, as 13 are refused. The
  // bone names include a swap of two joints, and an empty and an unknown name, for which
  // `mapSkeleton` finds no bone and passes on undefined.
  const settings = fc.record({
    behavior: fc.constantFrom(...NPC_BEHAVIORS.map(({ id }) => id)),
    animationSource: fc.constantFrom('included', 'engine'),
    animations: fc
      .record({ death: fc.constantFrom('', 'run') })
      .map((more) => ({ ...GUARD.animations, ...more })),
    bones: fc.constantFrom({}, { Neck: 'Head', Head: 'Neck' }, { Hips: '' }, { Hips: 'gone' }),
    health: fc.double({ min: 1, max: 100_000, noNaN: true }),
    speed: fc.double({ min: 0.1, max: 5, noNaN: true }),
    equipment: fc.array(fc.constantFrom('glock', 'rifle', 'tshirt'), { maxLength: 12 }),
    yaw: angle,
    pitch: angle,
    roll: angle,
  });
  const reopened = (project: unknown) => readNpcProjectDraft(JSON.parse(JSON.stringify(project)));
  fc.assert(
    fc.property(settings, (fields) => {
      const project = guard({ ...fields, model: STOCK_SKELETON });
      // The left side has its bones and animations resolved twice, the right side once. They
      // differ if resolving a resolved project changes it, or if saving loses a field.
      expect(exportNpcFiles(reopened(validateNpcProject(project)))).toEqual(exportNpcFiles(project));
    }),
  );
});

it('fills in the fields that an older file lacks', () => {
  const { equipment: _, ...older } = GUARD;
  // The default for equipment is an empty list, as in the fixture, so the entry comes back whole.
  // Its other fields win over the defaults.
  expect(readNpcProjectDraft(projectOf(older)).npcs).toEqual([GUARD]);
});

// The 33 empty entries fail on their number before their content matters. `AA=A` gets the general
// message, while `AAAAA` fails in decoding: five characters leave a remainder of one after a group
// of four, and `readNpcModel` rewords that exception.
test.each<[string, unknown]>([
  ['Choose a Zembrick NPC project (version 1)', { ...projectOf(GUARD), formatVersion: 2 }],
  ['An NPC project needs between 1 and 32 characters', projectOf(...Array(33).fill({}))],
  ['Invalid NPC entry', projectOf([])],
  ['Choose a self-contained character GLB up to 40 MiB', guard({ model: { data: 'AA=A' } })],
  ['The character model contains invalid base64 data', guard({ model: { data: 'AAAAA' } })],
  ['Use a self-contained GLB', guard({ model: describedModel([], { images: [{ uri: 'a.png' }] }) })],
])('refuses a draft: %s', (message, value) => {
  expect(() => readNpcProjectDraft(value)).toThrow(message);
});

it('checks sizes before it decodes', () => {
  // At 81 MiB the data passes the project limit of 96 but not the model budget of 80. At 96 MiB
  // the data alone equals the project limit, and the JSON around it goes over. Neither string
  // holds a model, so a size message shows that the size was checked first.
  const ofMiB = (size: number) => guard({ model: { data: 'A'.repeat(size * 1024 * 1024) } });
  expect(() => readNpcProjectDraft(ofMiB(81))).toThrow('NPC model data exceeds 80 MiB');
  expect(() => readNpcProjectDraft(ofMiB(96))).toThrow('NPC project exceeds 96 MiB');
});

// The ID case joins 40 characters, a dot and 19 more, which makes 60, one over the limit.
// `constructor` and `toString` are names that plain objects inherit, so a bare property lookup
// would take them for an installed item or model.
test.each<[string, unknown]>([
  ['version: use three numbers', { ...projectOf(GUARD), version: '1' }],
  ['Each NPC needs a unique ID', projectOf(GUARD, GUARD)],
  ['NPC IDs must be lowercase names', guard({ id: '../guard' })],
  ['must fit 59 characters', { ...guard({ id: 'g'.repeat(19) }), id: 'p'.repeat(40) }],
  ['Give each NPC a name', guard({ label: ' ' })],
  ['Choose an available NPC behavior', guard({ behavior: 'zombie' })],
  ['Choose included or compatible engine animations', guard({ animationSource: null })],
  ['Health must be between 1 and 100,000', guard({ health: 0.5 })],
  ['Movement speed must be between 0.1 and 5', guard({ speed: 5.01 })],
  ['Model rotations must be finite numbers', guard({ roll: '90' })],
  ['Equipment must refer to installed items', guard({ equipment: ['constructor'] })],
  ['Equipment must refer to installed items', guard({ equipment: Array(13).fill('glock') })],
  ['Animation assignments must be clip names', guard({ animations: [] })],
  ['Skeleton assignments must be bone names', guard({ bones: { Hips: 1 } })],
  ['Guard: choose an animated humanoid model', guard({ model: describedModel([], { skins: 7 }) })],
  ['Guard: missing humanoid bones: Head', guard({ bones: { Head: 'Neck' } })],
  ['Guard: preview and fit this model', guard({ fit: { scale: 0, floorOffset: 0 } })],
  ['Guard: this skeleton cannot use engine default animations', guard({ animationSource: 'engine' })],
  ['Guard: sit refers to missing animation "rest"', guard({ animations: { sit: 'rest' } })],
  ['Guard: assign a walk animation', guard({ behavior: 'civilian', animations: { idle: 'idle', walk: '' } })],
  ['Bob: choose an installed model or import a GLB', installed({ modelId: 'toString' })],
  ['Bob: import a model copy before changing', installed({ yaw: 90 })],
  ['Bob: import a model copy before changing', installed({ animations: { walk: STOCK_CLIPS.run } })],
])('saves, but refuses to export: %s', (message, value) => {
  // Equality also shows that the draft reader neither repairs nor drops the bad value, so
  // unfinished work survives a save.
  expect(readNpcProjectDraft(value)).toEqual(value);
  expect(() => validateNpcProject(value)).toThrow(message);
});
