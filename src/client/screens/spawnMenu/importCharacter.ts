// Imports a humanoid from a local GLB file as an NPC model, for the life of this window.
import { characterLibrary } from '#client/models/characters/library/characterLibrary.ts';
import { skinnedMeshes } from '#client/models/characters/library/characterTemplate.ts';
import { sampleVertices, vertexCount } from '#client/models/sampleVertices.ts';
import {
  type AnimationKey,
  CHARACTER_MODELS,
  type CharacterDefinition,
  IMPORTED_MODEL_PREFIX,
  isImportedModel,
  STOCK_CHARACTERS,
  STOCK_CLIPS,
} from '#content/characters/characterModels.ts';
import { type GltfJson, inspectSelfContainedGlb } from '#content/definitions/selfContainedGlb.ts';
import { assert } from '#core/checks.ts';
import { recordKeys } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { V } from '#core/vector.ts';
import { roleEntry } from '#game/sandbox/catalog/contentEntries.ts';
import { spawnRegistry } from '#game/sandbox/catalog/spawnRegistry.ts';
import { MAX_MODEL_BYTES, parseOutsideModel } from '#scene/modelFiles/outsideModel.ts';
import { type AnimationClip, AnimationMixer, Box3, type Object3D } from '#scene/three.ts';

export const UNSUITABLE_FILE = 'Choose a GLB up to 40 MB';
const GLB_HEADER_BYTES = 20;
const MAX_IMPORTS = 10;
const MAX_VERTICES = 300_000;
const HEIGHT_METRES = 1.9;

/** The normalised clip names that stand for each animation. */
const CLIP_ALIASES: Readonly<Record<AnimationKey, readonly string[]>> = {
  idle: ['idle'],
  walk: ['walk', 'walking'],
  run: ['run', 'running'],
  sit: ['sitting', 'sit'],
  standUp: ['standing', 'standup'],
  jump: ['jump'],
  runningJump: ['runningjump'],
  death: ['death', 'die'],
  slash: ['swordslash', 'slash'],
  punch: ['punch'],
  clap: ['clapping', 'clap'],
};

let importCount = 0;

/** Returns the file's JSON; throws unless it is a self-contained GLB. */
function inspectCharacterGLB(bytes: ArrayBuffer): GltfJson {
  assert(bytes.byteLength >= GLB_HEADER_BYTES, 'Choose a valid glTF 2 GLB');
  return inspectSelfContainedGlb(bytes);
}

/** Resolves to the new model's id. A refused file changes nothing. */
export async function importCharacter(bytes: ArrayBuffer, fileName: string): Promise<string> {
  assert(bytes.byteLength <= MAX_MODEL_BYTES, UNSUITABLE_FILE);
  const imported = [...characterLibrary.models.keys()].filter(isImportedModel);
  assert(imported.length < MAX_IMPORTS, 'Ten local character imports per session are supported');
  inspectCharacterGLB(bytes);
  const asset = await parseOutsideModel(bytes);
  const clips = findClips(asset.animations);
  const idle = clips.get('idle');
  assert(
    idle && clips.has('walk'),
    "Character needs Idle and Walk animation clips. In the Studio's NPC Workshop you can choose among the file's clips.",
  );
  const { min, max, headY } = measurePose(asset.scene, idle);
  const height = max.y - min.y;
  assert(Number.isFinite(height) && height > 0, 'Character needs a visible skinned humanoid mesh');

  const id = `${IMPORTED_MODEL_PREFIX}${++importCount}`;
  const label = fileName.replace(/\.glb$/i, '') || id;
  const scale = HEIGHT_METRES / height;
  const definition: CharacterDefinition = {
    ...STOCK_CHARACTERS.casual,
    id,
    label,
    url: '',
    animations: Object.fromEntries([...clips].map(([key, { name }]) => [key, name])),
    scale,
    floorOffset: -min.y * scale,
    ...(headY !== undefined && { headHeight: (headY - min.y) * scale }),
  };
  try {
    characterLibrary.register(definition, asset);
  } catch (cause) {
    const advice =
      "Only the game's own skeleton can be imported here. The Studio's NPC Workshop takes others.";
    throw new Error(`${advice} ${reasonOf(cause)}`, { cause });
  }
  CHARACTER_MODELS[id] = definition;
  spawnRegistry.register({
    ...roleEntry('civilian', label),
    id: `addon:${id}`,
    modelId: id,
    source: 'local-imports',
    sourceLabel: 'Local imports',
  });
  return id;
}

/** "Rig|Man_Walking" becomes "walking". */
const normalizeClipName = (name: string): string =>
  name
    .toLowerCase()
    .replace(/^.*[|:]/s, '')
    .replace(/^man_/, '')
    .replace(/[ _-]/g, '');

function findClips(clips: readonly AnimationClip[]): Map<AnimationKey, AnimationClip> {
  const found = new Map<AnimationKey, AnimationClip>();
  for (const key of recordKeys(CLIP_ALIASES)) {
    const clip = clips.find(
      ({ name }) => name === STOCK_CLIPS[key] || CLIP_ALIASES[key].includes(normalizeClipName(name)),
    );
    if (clip) found.set(key, clip);
  }
  return found;
}

/** The bounds of the skinned meshes, and the height of the head bone, in the clip's first pose. */
function measurePose(scene: Object3D, clip: AnimationClip) {
  const meshes = skinnedMeshes(scene);
  const vertices = meshes.reduce((sum, mesh) => sum + vertexCount(mesh), 0);
  assert(vertices <= MAX_VERTICES, 'Character exceeds the 300,000 vertex limit');
  const mixer = new AnimationMixer(scene);
  mixer.clipAction(clip).play();
  mixer.update(0);
  scene.updateMatrixWorld(true);
  const bounds = new Box3();
  for (const mesh of meshes) sampleVertices(mesh, (point) => bounds.expandByPoint(point));
  const headY = scene.getObjectByName('Head')?.getWorldPosition(new V()).y;
  mixer.stopAllAction();
  mixer.uncacheRoot(scene);
  return { min: bounds.min, max: bounds.max, headY };
}
