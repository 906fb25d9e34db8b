// Checks a loaded model against an NPC, and suggests its bones, clips and fit.
import { type AnimationClip, AnimationMixer, Bone, type Object3D } from 'three';
import { STOCK_CLIPS } from '#content/characters/characterModels.ts';
import { sceneObjects } from '#content/definitions/vehicles/modelObjects.ts';
import { CHARACTER } from '#content/stock/character.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { fitNpcAsset, meshesOf, vertexCount } from './fitNpcAsset.ts';
import { NPC_ANIMATION_ACTIONS, type NpcEntry, type NpcFit, newNpc, requiredActions } from './npcProject.ts';
import { fitsEngineClips, mapSkeleton } from './npcSkeleton.ts';

export interface NpcAssetInspection {
  readonly ok: boolean;
  /** They block testing and export. */
  readonly errors: readonly string[];
  readonly warnings: readonly string[];
  readonly bones: Record<string, string>;
  readonly animations: Record<string, string>;
  readonly fit: NpcFit | null;
  /** As the model's file spells them. */
  readonly boneNames: readonly string[];
  readonly clips: readonly { readonly name: string; readonly duration: number }[];
  readonly vertices: number;
  /** Metres, once fitted. */
  readonly height: number;
  /** Whether the skeleton can play the stock clips. */
  readonly compatibleEngine: boolean;
}

const MANY_VERTICES = 60_000;
const ACTION_ALIASES: Readonly<Record<string, readonly string[]>> = {
  walk: ['walking'],
  run: ['running'],
  death: ['die', 'dying'],
  sit: ['sitting'],
  slash: ['swordslash'],
};
/** Seated characters repeat their clip, and a jump plays once: not "Sit_Chair_Down", not "Jump_Start". */
const FITTING_WORDS: Readonly<Record<string, readonly string[]>> = {
  sit: ['idle', 'loop'],
  jump: ['full', 'long'],
};

export const boneError = (joint: string): string => `Choose a distinct skeleton bone for ${joint}.`;

/** Never throws for a problem of the model. The scene must be in its rest pose, and is left in it. */
export function inspectNpcAsset(
  scene: Object3D,
  clips: readonly AnimationClip[] = [],
  entry: NpcEntry = newNpc(),
): NpcAssetInspection {
  const named = sceneObjects(scene).filter(({ name }) => name);
  const boneNames = named.filter(({ node }) => node instanceof Bone).map(({ name }) => name);
  const { bones, missing } = mapSkeleton(boneNames, entry.bones);
  const errors = missing.map(boneError);

  const usesEngine = entry.animationSource === 'engine';
  const compatibleEngine = fitsEngineClips(named.map(({ name }) => name));
  if (usesEngine && !compatibleEngine) {
    errors.push(
      'Engine default animations require the supplied character skeleton. This skeleton needs its own animations.',
    );
  }
  const fallback = usesEngine && compatibleEngine ? STOCK_CLIPS : {};
  const clipNames = clips.map(({ name }) => name);
  const animations = assignedAnimations(entry, clipNames, fallback);
  errors.push(
    ...animationErrors(entry, animations, new Set([...clipNames, ...Object.values<string>(fallback)])),
  );

  const warnings: string[] = [];
  if (bones.Head && !bones.Neck)
    warnings.push('This skeleton has no neck bone. Its head turns on the torso.');
  const vertices = meshesOf(scene).reduce((sum, mesh) => sum + vertexCount(mesh), 0);
  if (clips.length === 0 && !usesEngine)
    warnings.push('No animations included. The character keeps its imported pose.');
  else if (!animations.idle && !requiredActions(entry).includes('idle'))
    warnings.push('No idle animation is assigned. The character stands in its rest pose.');
  if (vertices > MANY_VERTICES) {
    warnings.push('This character has many vertices. Test several NPCs together before using large crowds.');
  }

  const bonesOf = (...joints: readonly string[]) =>
    joints.flatMap((joint) => named.find(({ name }) => name === bones[joint])?.node ?? []);
  let fit: NpcFit | null = null;
  try {
    const idle = clips.find(({ name }) => name === animations.idle);
    fit = inPose(scene, idle, () => fitNpcAsset(scene, entry, bonesOf('Head')[0], bonesOf('PalmL', 'PalmR')));
  } catch (failure) {
    errors.push(reasonOf(failure));
  }
  return {
    ok: errors.length === 0,
    errors,
    warnings,
    bones,
    animations,
    fit,
    boneNames,
    clips: clips.map(({ name, duration }) => ({ name, duration })),
    vertices,
    height: CHARACTER.height,
    compatibleEngine,
  };
}

/**
 * The entry's own assignments, over guesses from the words of the clip names, over `fallback`. Packs have an "Idle" and a
 * "2H_Melee_Idle", a "Jump" and a "Jump_Start", so the name with the fewest other words goes first.
 */
function assignedAnimations(
  entry: NpcEntry,
  clipNames: readonly string[],
  fallback: Readonly<Record<string, string>>,
): Record<string, string> {
  const animations = { ...fallback };
  for (const action of NPC_ANIMATION_ACTIONS) {
    const aliases = [action, ...(ACTION_ALIASES[action] ?? [])];
    const fitting = [...aliases, ...(FITTING_WORDS[action] ?? [])];
    const otherWords = (name: string) => wordsOf(name).filter((word) => !fitting.includes(word)).length;
    const [guess] = clipNames
      .filter((name) => wordsOf(name).some((word) => aliases.includes(word)))
      .sort((a, b) => otherWords(a) - otherWords(b));
    if (guess !== undefined) animations[action] = guess;
  }
  return { ...animations, ...entry.animations };
}

const wordsOf = (name: string): string[] => name.toLowerCase().split(/[^a-z0-9]+/);

const animationErrors = (
  entry: NpcEntry,
  animations: Record<string, string>,
  available: ReadonlySet<string>,
) => [
  ...requiredActions(entry)
    .filter((action) => !animations[action] || !available.has(animations[action]))
    .map((action) => `Assign a ${action} animation for this behavior.`),
  ...Object.entries(animations)
    .filter(([, clip]) => clip && !available.has(clip))
    .map(([action, clip]) => `The ${action} animation "${clip}" is missing.`),
];

/** Measures the model in the first frame of a clip. */
function inPose<Result>(scene: Object3D, clip: AnimationClip | undefined, measure: () => Result): Result {
  const mixer = new AnimationMixer(scene);
  try {
    if (clip) mixer.clipAction(clip).play();
    mixer.update(0);
    return measure();
  } finally {
    mixer.stopAllAction().uncacheRoot(scene);
  }
}
