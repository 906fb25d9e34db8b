// The events, conditions and actions of object behaviour rules. Types, validators and editors all read this catalogue.
import { freezeData } from '#core/plainData.ts';

export interface BehaviorInput {
  readonly type: 'number' | 'boolean' | 'enum' | 'identifier' | 'modelId' | 'assetId';
  /** Inclusive range, for number inputs. */
  readonly min?: number;
  readonly max?: number;
  readonly unit?: string;
  /** Allowed values, for enum inputs. */
  readonly values?: readonly string[];
  readonly default?: number | boolean | string;
  /** May be omitted even though it has no default. */
  readonly optional?: boolean;
}

export interface BehaviorDescriptor {
  readonly id: string;
  readonly kind: 'event' | 'condition' | 'action';
  readonly label: string;
  readonly help: string;
  readonly inputs: Readonly<Record<string, BehaviorInput>>;
  /** The object components that the entry relates to. */
  readonly capabilities: readonly string[];
  readonly result: { readonly type: string; readonly fields?: Readonly<Record<string, string>> };
  /** Rules run on the simulating host. */
  readonly authority: 'host';
  readonly cancellation: 'immediate' | 'owned timer';
}

/** The source form of a descriptor; omitted fields get the defaults of its kind. */
interface Entry {
  readonly label: string;
  readonly help?: string;
  readonly inputs?: Readonly<Record<string, BehaviorInput>>;
  readonly capabilities?: readonly string[];
  readonly cancellation?: BehaviorDescriptor['cancellation'];
}

const events = {
  'object.created': { label: 'Created' },
  'object.used': { label: 'Player used', capabilities: ['interaction'] },
  'object.activated': { label: 'Activated' },
  'object.deactivated': { label: 'Deactivated' },
  'object.damaged': { label: 'Damaged', capabilities: ['health'] },
  'object.zeroHealth': { label: 'Health reaches zero', capabilities: ['health'] },
  'object.impact': { label: 'Collision impact', capabilities: ['physics'] },
  'object.timerFinished': { label: 'Timer finished', capabilities: ['timer'] },
} as const satisfies Record<string, Entry>;

const conditions = {
  healthBelow: {
    label: 'Health at or below',
    help: 'Match a downward crossing of this absolute health value during damage, or current health for other events.',
    inputs: { value: { type: 'number', min: 0, max: 100000 } },
    capabilities: ['health'],
  },
  damageSource: {
    label: 'Damage came from',
    inputs: { value: { type: 'enum', values: ['bullet', 'explosion', 'collision', 'script'] } },
  },
  impactAbove: {
    label: 'Contact force at least',
    help: 'Match the contact force that the physics engine measures, in newtons, not the speed of a nearby vehicle.',
    inputs: { value: { type: 'number', min: 0, max: 10000000, unit: 'N' } },
  },
  timerName: {
    label: 'Timer is named',
    inputs: { value: { type: 'identifier', default: 'fuse' } },
  },
  unlocked: { label: 'Door is unlocked', capabilities: ['door'] },
} as const satisfies Record<string, Entry>;

const actions = {
  release: {
    label: 'Break loose',
    help: 'Detach a fixed mounting or door as one rigid object. Health is retained; optional Disable damage makes remaining debris inert.',
    inputs: { disableDamage: { type: 'boolean', default: false } },
    capabilities: ['physics'],
  },
  remove: { label: 'Remove object' },
  explode: {
    label: 'Explode',
    help: 'Run the shared area-damage and physical-push path once per instance.',
    capabilities: ['explosion'],
  },
  damage: {
    label: 'Apply damage',
    help: 'Apply health damage through source permissions and normal damaged/zero-health events.',
    inputs: { amount: { type: 'number', min: 0, max: 100000 } },
    capabilities: ['health'],
  },
  replaceModel: {
    label: 'Replace model',
    inputs: { model: { type: 'modelId', optional: true }, asset: { type: 'assetId', optional: true } },
  },
  setOn: { label: 'Set powered state', inputs: { value: { type: 'boolean', default: true } } },
  toggle: { label: 'Toggle powered state' },
  emit: {
    label: 'Send to linked objects',
    help: 'Deliver only to explicitly linked objects. Activate/Deactivate are repeatable pulses; Power carries state.',
    inputs: {
      input: { type: 'enum', values: ['activate', 'deactivate', 'power'], default: 'activate' },
      value: { type: 'boolean', default: true },
    },
  },
  startTimer: {
    label: 'Start timer',
    help: 'Own a named simulation-clock timer. Omitted duration/restart use the timer capability settings.',
    inputs: {
      name: { type: 'identifier', default: 'fuse' },
      duration: { type: 'number', min: 0.01, max: 86400, optional: true },
      restart: { type: 'boolean', optional: true },
    },
    capabilities: ['timer'],
    cancellation: 'owned timer',
  },
  cancelTimer: {
    label: 'Cancel timer',
    inputs: { name: { type: 'identifier', default: 'fuse' } },
    capabilities: ['timer'],
  },
} as const satisfies Record<string, Entry>;

type InputValue<Input> = Input extends { type: 'number' }
  ? number
  : Input extends { type: 'boolean' }
    ? boolean
    : Input extends { values: readonly (infer Value)[] }
      ? Value
      : string;

type Inputs<Entry, Omissible> = Entry extends { inputs: infer All }
  ? {
      readonly [Name in keyof All as All[Name] extends Omissible ? never : Name]: InputValue<All[Name]>;
    } & {
      readonly [Name in keyof All as All[Name] extends Omissible ? Name : never]?: InputValue<All[Name]>;
    }
  : unknown;

/** A validated use of an entry: its id and all inputs, with defaults applied. */
type Operation<Entries, Omissible = { optional: true }> = {
  [Id in keyof Entries]: { readonly type: Id } & Inputs<Entries[Id], Omissible>;
}[keyof Entries];

/** Inputs that authors may leave out. */
type Omissible = { optional: true } | { default: unknown };
export type AuthoredCondition = Operation<typeof conditions, Omissible>;
export type AuthoredAction = Operation<typeof actions, Omissible>;

export type ObjectEventId = keyof typeof events;
export type ObjectCondition = Operation<typeof conditions>;
export type ObjectAction = Operation<typeof actions>;

export interface ObjectRule {
  /** Unique within the object. */
  readonly id: string;
  /** What makes the rule run. */
  readonly event: ObjectEventId;
  /** All must hold. */
  readonly conditions: readonly ObjectCondition[];
  /** Run in order. */
  readonly actions: readonly ObjectAction[];
}

export interface ObjectBehavior {
  readonly version: 1;
  readonly rules: readonly ObjectRule[];
}

/** A rule as authors write it. */
export interface AuthoredRule extends Pick<ObjectRule, 'id' | 'event'> {
  /** All must hold. */
  readonly conditions?: readonly AuthoredCondition[];
  /** Run in order. */
  readonly actions: readonly AuthoredAction[];
}

export interface AuthoredBehavior {
  readonly version: 1;
  readonly rules: readonly AuthoredRule[];
}

const RESULTS: Readonly<Record<BehaviorDescriptor['kind'], BehaviorDescriptor['result']>> = {
  event: { type: 'eventContext' },
  condition: { type: 'boolean' },
  action: {
    type: 'result',
    fields: { ok: 'boolean', reason: 'optional string', action: 'optional action ID' },
  },
};

const describe = (kind: BehaviorDescriptor['kind'], entries: Readonly<Record<string, Entry>>) =>
  Object.entries(entries).map(
    ([id, entry]): BehaviorDescriptor => ({
      id,
      kind,
      help: entry.label,
      inputs: {},
      capabilities: [],
      result: RESULTS[kind],
      authority: 'host',
      cancellation: 'immediate',
      ...entry,
    }),
  );

export interface BehaviorCatalog {
  readonly version: 1;
  readonly events: readonly BehaviorDescriptor[];
  readonly conditions: readonly BehaviorDescriptor[];
  readonly actions: readonly BehaviorDescriptor[];
}

export const OBJECT_BEHAVIOR_CATALOG: BehaviorCatalog = freezeData({
  version: 1,
  events: describe('event', events),
  conditions: describe('condition', conditions),
  actions: describe('action', actions),
});
