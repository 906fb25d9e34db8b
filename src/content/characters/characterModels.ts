// The table of character models: the four stock humanoids, then those of packages, imports and previews.
import { openTable } from '#content/stock/openTable.ts';

/** The stock clips, by animation key. */
export const STOCK_CLIPS = Object.freeze({
  idle: 'HumanArmature|Man_Idle',
  walk: 'HumanArmature|Man_Walk',
  run: 'HumanArmature|Man_Run',
  sit: 'HumanArmature|Man_Sitting',
  standUp: 'HumanArmature|Man_Standing',
  jump: 'HumanArmature|Man_Jump',
  runningJump: 'HumanArmature|Man_RunningJump',
  death: 'HumanArmature|Man_Death',
  slash: 'HumanArmature|Man_SwordSlash',
  punch: 'HumanArmature|Man_Punch',
  clap: 'HumanArmature|Man_Clapping',
});
export type AnimationKey = keyof typeof STOCK_CLIPS;

export interface CharacterDefinition {
  readonly id: string;
  readonly label?: string;
  /** The GLB file, relative to the content root; empty for a character registered from memory. */
  readonly url: string;
  /** Metres per unit of the file; defaults to 1. */
  readonly scale?: number;
  /** Metres by which the model is raised so that its feet stand at 0. */
  readonly floorOffset?: number;
  /** How high the head bone is, in metres, standing. The hit zones of a model with a large head follow it. */
  readonly headHeight?: number;
  /** Clip names in the file. */
  readonly animations?: Readonly<Partial<Record<AnimationKey, string>>>;
  /** The animations whose clips must exist. */
  readonly required?: readonly AnimationKey[];
  /** "humanoid-v1" maps any skeleton by aliases and `bones`; every other value means the stock rig. */
  readonly rig?: string;
  /** Bone names by joint, overriding the aliases. */
  readonly bones?: Readonly<Record<string, string>>;
  /** Radians about X, Y and Z that turn the model upright and towards +Z. */
  readonly pitch?: number;
  readonly yaw?: number;
  readonly roll?: number;
  /** "engine" borrows the stock clips that the file lacks. */
  readonly animationSource?: 'included' | 'engine';
}

const stock = (id: string, file: string) =>
  ({
    id,
    url: `assets/characters/stockfolk/${file}.glb`,
    scale: 0.00395,
    floorOffset: 0.0017,
    animations: { ...STOCK_CLIPS },
    required: ['idle', 'walk'],
    rig: 'stockfolk-men-v1',
  }) satisfies CharacterDefinition;

export const STOCK_CHARACTERS = Object.freeze({
  casual: stock('casual', 'Male_Casual'),
  shirt: stock('shirt', 'Male_Shirt'),
  longSleeve: stock('longSleeve', 'Male_LongSleeve'),
  suit: stock('suit', 'Male_Suit'),
});

export const CHARACTER_MODELS = openTable<typeof STOCK_CHARACTERS, CharacterDefinition>(STOCK_CHARACTERS);

const stockDefinitions: ReadonlySet<CharacterDefinition> = new Set(Object.values(STOCK_CHARACTERS));

/** True for the four stock definitions themselves, but not for copies of them. */
export const usesBundledCharacterBounds = (definition: CharacterDefinition): boolean =>
  stockDefinitions.has(definition);

export const isGenericHumanoid = ({ rig }: Pick<CharacterDefinition, 'rig'>): boolean =>
  rig === 'humanoid-v1';

export const IMPORTED_MODEL_PREFIX = 'imported-';

/** Whether the model was imported from a local file, and so exists in one window only. */
export const isImportedModel = (id: string): boolean => id.startsWith(IMPORTED_MODEL_PREFIX);

export const isCharacterModel = (id: unknown): id is string =>
  typeof id === 'string' && CHARACTER_MODELS[id] !== undefined;
