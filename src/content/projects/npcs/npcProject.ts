// The NPC Workshop's document: a pack of humanoid characters with embedded models, saved as a `.zbnpcs` file.
import type { AnimationKey } from '#content/characters/characterModels.ts';
import type { SkippedAnimation } from '#content/source/models/sourceAnimations.ts';
import { freezeData } from '#core/plainData.ts';
import type { EmbeddedModel } from '../embeddedModel.ts';
import type { WorkshopProject } from '../projectMetadata.ts';

/** Makes a model as tall as the player and stands it on the floor. */
export interface NpcFit {
  readonly scale: number;
  /** Metres. */
  readonly floorOffset: number;
  /** How high the fitted model's head bone is, in metres. */
  readonly headHeight?: number;
}

/** Degrees. A point is rolled first, then yawed, then pitched. */
export interface NpcOrientation {
  yaw?: number;
  pitch?: number;
  roll?: number;
}

export interface NpcEntry extends NpcOrientation {
  /** Names the model file and, after the pack's id and a dot, the role. */
  id: string;
  label: string;
  /** The installed character that the entry started from; its model is used while `model` is null. */
  modelId: string;
  model: EmbeddedModel | null;
  /** Clip names by action; an empty name means no clip. */
  animations: Record<string, string>;
  /** Bone names by joint, as the model's file spells them. */
  bones: Record<string, string>;
  /** "engine" plays the stock character's clips. */
  animationSource: 'included' | 'engine';
  behavior: string;
  health: number;
  /** A multiple of the player's speed. */
  speed: number;
  /** Item ids. */
  equipment: string[];
  fit: NpcFit | null;
  /** For a model converted from a Source addon archive. */
  importReport?: { source: string; warnings: string[]; skippedAnimations: SkippedAnimation[] };
}

export interface NpcProject extends WorkshopProject {
  formatVersion: 1;
  npcs: NpcEntry[];
}

export interface NpcBehavior {
  /** Other than "none", the built-in role that the NPC's role extends. */
  readonly id: 'none' | 'civilian' | 'soldier';
  readonly label: string;
  /** The actions that need a clip. */
  readonly required: readonly AnimationKey[];
}

export const NPC_FORMAT = 'zembrick.npcs';
/** In characters of compact JSON. */
export const NPC_PROJECT_LIMIT = 96 * 1024 * 1024;
export const MAX_NPCS = 32;

export const NPC_ANIMATION_ACTIONS: readonly AnimationKey[] = Object.freeze([
  'idle',
  'walk',
  'run',
  'jump',
  'death',
  'sit',
  'punch',
  'slash',
]);

export const NPC_BEHAVIORS: readonly NpcBehavior[] = freezeData([
  { id: 'none', label: 'None — controlled by scripts', required: [] },
  { id: 'civilian', label: 'Civilian — wander and flee', required: ['idle', 'walk', 'run'] },
  { id: 'soldier', label: 'Soldier — existing combat behavior', required: ['idle', 'walk', 'run'] },
]);

export const requiredActions = ({ behavior }: NpcEntry): readonly AnimationKey[] =>
  NPC_BEHAVIORS.find(({ id }) => id === behavior)?.required ?? [];

/** The same angles in radians. */
export function orientationRadians({
  yaw = 0,
  pitch = 0,
  roll = 0,
}: NpcOrientation): Required<NpcOrientation> {
  // Any finite number of degrees is an angle, though its radians may be infinite.
  const radians = (degrees: number): number => ((degrees % 360) * Math.PI) / 180;
  return { yaw: radians(yaw), pitch: radians(pitch), roll: radians(roll) };
}

export const newNpc = ({ id = 'character', label = 'My character', modelId = 'casual' } = {}): NpcEntry => ({
  id,
  label,
  modelId,
  model: null,
  animations: {},
  bones: {},
  animationSource: 'included',
  behavior: 'none',
  health: 100,
  speed: 1,
  yaw: 0,
  pitch: 0,
  roll: 0,
  equipment: [],
  fit: null,
});

export const newNpcProject = (): NpcProject => ({
  format: NPC_FORMAT,
  formatVersion: 1,
  id: 'my-npcs',
  label: 'My NPCs',
  version: '1.0.0',
  summary: '',
  description: '',
  author: '',
  packageConfigured: false,
  npcs: [newNpc()],
});
