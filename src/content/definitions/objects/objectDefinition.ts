// The world object definition and its validator, which every definition passes whatever its source.
import { assert, isColor, isVector3Tuple, isWithin } from '#core/checks.ts';
import { isQuarterTurn } from '#core/math.ts';
import { cloneData, fieldsOf, isRecord, plainData } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { isAssetId, isModelId } from '../ids.ts';
import type { AuthoredBehavior, ObjectBehavior } from './behaviorCatalog.ts';
import { objectBehavior } from './behaviorRules.ts';
import { type DoorProperties, doorProperties } from './doors.ts';

export interface ObjectPhysics {
  /** "fixed" never moves, "dynamic" is free, "none" has no body at all. */
  readonly mode: 'fixed' | 'dynamic' | 'none';
  /** Kilograms. With less than 500 for each cubic metre of the size, it floats. */
  readonly mass: number;
  /** 0 to 5. */
  readonly friction: number;
  /** How much it bounces, 0 to 1. */
  readonly restitution: number;
  /** False disables collisions and ray hits. */
  readonly collision: boolean;
}

export type DamageSource = 'bullet' | 'explosion' | 'collision' | 'script';

/** What an object can do. */
export interface ObjectComponents {
  /** A hinged leaf; `true` for one with all defaults. */
  readonly door?: Partial<DoorProperties> | true;
  /** People can switch it, and so the objects linked to it. */
  readonly switch?: {
    /** Whether it starts switched on. */
    readonly initial: boolean;
    /** What the prompt says. */
    readonly label?: string;
  };
  readonly light?: {
    /** In all directions, or a cone. */
    readonly type: 'point' | 'spot';
    /** 0 to 10. */
    readonly intensity: number;
    /** Metres. */
    readonly range: number;
    /** 0xRRGGBB. */
    readonly color: number;
    /** Whether it starts lit. A door's lamp is lit while the door is open. */
    readonly on: boolean;
  };
  readonly health?: {
    /** Hit points. */
    readonly maximum: number;
    /** Hit points; defaults to the maximum. */
    readonly initial?: number;
    /** The damage sources that apply, with melee weapons among the bullets; defaults to all. */
    readonly sources?: readonly DamageSource[];
  };
  /** The object is powered while a living character is near. */
  readonly trigger?: {
    /** Metres. */
    readonly radius: number;
  };
  /** People can use it. */
  readonly interaction?:
    | {
        /** What the prompt says. */
        readonly label?: string;
        /** Each use switches it on or off. */
        readonly toggle?: boolean;
      }
    | true;
  /** For the rules that start a timer. */
  readonly timer?: {
    /** Seconds. */
    readonly duration: number;
    /** Whether starting it again begins anew. */
    readonly restart?: boolean;
  };
  /** For the rules that explode it. */
  readonly explosion?: {
    /** Hit points at the centre. */
    readonly damage: number;
    /** Metres. */
    readonly radius: number;
    /** The impulse at the centre. */
    readonly push?: number;
  };
}

export interface ObjectDefinition {
  readonly label: string;
  /** Metres: width, height and depth. */
  readonly size: Vector3Tuple;
  /** 0xRRGGBB. */
  readonly color: number;
  /** A model that a package registered. */
  readonly model?: string;
  /** A model of an installed asset package. */
  readonly asset?: string;
  /** The asset's yaw within the object: radians, a multiple of 90°. */
  readonly assetYaw?: number;
  readonly physics: ObjectPhysics;
  readonly components: ObjectComponents;
  readonly behavior?: ObjectBehavior;
}

/** A definition as authored, before defaults are applied. */
export interface AuthoredObject extends Omit<ObjectDefinition, 'physics' | 'components' | 'behavior'> {
  readonly physics?: Pick<ObjectPhysics, 'mode'> & Partial<ObjectPhysics>;
  readonly components?: ObjectComponents;
  readonly behavior?: AuthoredBehavior;
}

const PHYSICS_DEFAULTS = { mass: 10, friction: 0.7, restitution: 0, collision: true };
export const PHYSICS_FIELDS: readonly string[] = ['mode', ...Object.keys(PHYSICS_DEFAULTS)];
const MODES = new Set<unknown>(['fixed', 'dynamic', 'none'] satisfies ObjectPhysics['mode'][]);
const SOURCES = new Set<unknown>(['bullet', 'explosion', 'collision', 'script'] satisfies DamageSource[]);
const FIELDS = new Set([
  'label',
  'size',
  'color',
  'physics',
  'components',
  'model',
  'asset',
  'assetYaw',
  'behavior',
]);

export const isDamageSource = (value: unknown): value is DamageSource => SOURCES.has(value);
const isFlag = (value: unknown): value is boolean => typeof value === 'boolean';
const isLabel = (value: unknown): boolean => typeof value === 'string' && value.length <= 80;
const isAbsentOr = (value: unknown, test: (value: unknown) => boolean): boolean =>
  value === undefined || test(value);

type Settings = Readonly<Record<string, unknown>>;
type Tests = Readonly<Record<string, (value: unknown, settings: Settings) => boolean>>;

const isOptionalLabel = (value: unknown): boolean => isAbsentOr(value, isLabel);
const isOptionalFlag = (value: unknown): boolean => isAbsentOr(value, isFlag);

/** The tests of each component's settings. */
const COMPONENTS: Readonly<Record<keyof ObjectComponents, Tests>> = {
  // `doorProperties` tests them, and throws its own error messages.
  door: {},
  switch: { initial: isFlag, label: isOptionalLabel },
  light: {
    type: (value) => value === 'point' || value === 'spot',
    intensity: (value) => isWithin(value, 0, 10),
    range: (value) => isWithin(value, 1, 100),
    color: isColor,
    on: isFlag,
  },
  health: {
    maximum: (value) => isWithin(value, 1, 100000),
    initial: (value, { maximum }) => isAbsentOr(value, () => isWithin(value, 0, Number(maximum))),
    sources: (value) => isAbsentOr(value, () => Array.isArray(value) && value.every(isDamageSource)),
  },
  trigger: { radius: (value) => isWithin(value, 0.1, 50) },
  interaction: { label: isOptionalLabel, toggle: isOptionalFlag },
  timer: { duration: (value) => isWithin(value, 0.01, 86400), restart: isOptionalFlag },
  explosion: {
    damage: (value) => isWithin(value, 0, 100000),
    radius: (value) => isWithin(value, 0.1, 100),
    push: (value) => isAbsentOr(value, () => isWithin(value, 0, 100000)),
  },
};

/** Returns a validated copy with defaults applied; throws on the first error. */
export function objectDefinition(value: unknown): ObjectDefinition {
  plainData(value);
  const definition = isRecord(value) ? cloneData(value) : {};
  const { label, size, color, model, asset, assetYaw } = definition;
  assert(
    typeof label === 'string' && label !== '' && isLabel(label) && isSize(size),
    'Object needs a label and size in meters',
  );
  assert(isColor(color), 'Invalid object color', 'color must be a number such as 0xd8452f');
  assert(isAbsentOr(model, isModelId), 'Object model must be a registered model ID');
  assert(isAbsentOr(asset, isAssetId), 'Invalid installed model asset ID');
  assert(
    assetYaw === undefined || (asset !== undefined && isQuarterTurn(assetYaw)),
    'Installed model orientation must be a quarter turn',
  );
  assert(model === undefined || asset === undefined, 'Choose an imported model or installed asset');

  const given = definition.physics ?? { mode: 'fixed' };
  const physics = { ...PHYSICS_DEFAULTS, ...(isRecord(given) && given) } as Record<string, unknown>;
  assert(MODES.has(physics.mode), 'Invalid object physics', `mode must be ${[...MODES].join(', ')}`);
  assert(isWithin(physics.mass, 0.01, 10000), 'Invalid object physics', 'mass must be 0.01 to 10000');
  assert(
    isWithin(physics.friction, 0, 5) && isWithin(physics.restitution, 0, 1) && isFlag(physics.collision),
    'Invalid object friction, restitution or collision',
  );

  const { components = {} } = definition;
  assert(isRecord(components), 'Object capabilities must be named settings');
  for (const [name, settings] of Object.entries(components)) {
    const problem = componentProblem(name, settings);
    assert(problem === undefined, `Invalid or unsupported object component: ${name}`, problem);
  }
  const unsupported = Object.keys(definition).find((field) => !FIELDS.has(field));
  assert(unsupported === undefined, 'Unsupported object definition field', unsupported);
  assert(
    !components.door || (physics.mode === 'fixed' && physics.collision === true && size[2] <= 2),
    'Door behavior needs fixed solid physics and depth at most 2 meters',
  );

  const checked: Record<string, unknown> = { ...definition, physics, components };
  if (definition.behavior !== undefined) {
    const behavior = objectBehavior(definition.behavior, components);
    const releases = behavior.rules.some(({ actions }) => actions.some(({ type }) => type === 'release'));
    assert(physics.mode !== 'none' || !releases, 'Release needs a physical object');
    checked.behavior = behavior;
  }
  return checked as unknown as ObjectDefinition;
}

const isSize = (value: unknown): value is Vector3Tuple => isVector3Tuple(value, 0.02, 32);

/** Says what makes a component invalid, if anything. */
function componentProblem(name: string, settings: unknown): string | undefined {
  if (!Object.hasOwn(COMPONENTS, name)) return `use ${Object.keys(COMPONENTS).join(', ')}`;
  if (!settings) return `it is ${settings}`;
  const given = fieldsOf(settings);
  if (name === 'door') doorProperties(given);
  const tests = Object.entries(COMPONENTS[name as keyof ObjectComponents]);
  const [field] = tests.find(([field, isValid]) => !isValid(given[field], given)) ?? [];
  if (field === undefined) return undefined;
  return given[field] === undefined ? `it needs "${field}"` : `its "${field}" is invalid`;
}
