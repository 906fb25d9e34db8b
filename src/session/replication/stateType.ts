// Replication schemas: which fields of an entity type are replicated, and to whom.
import { isRecord } from '#core/plainData.ts';
import { canHoldPosition } from './interest.ts';

/** The character whose visibility and rights apply to a recipient. */
export interface Viewer {
  readonly team?: unknown;
}

/** For all predicates here, only a result of exactly `true` counts as yes. */
export interface StateField<Entity = object, World = object, CharacterState = Viewer> {
  /**
   * Returns plain data; a frozen value is treated as deeply immutable. `viewer` is only passed to `perViewer` fields;
   * the others are read once for all viewers.
   */
  read(entity: Entity, world: World, viewer?: CharacterState): unknown;
  /** Who receives it: everyone, the owner, the team, or those for whom the function returns true. */
  readonly visibility:
    | 'public'
    | 'owner'
    | 'team'
    | ((entity: Entity, viewer: CharacterState | undefined, world: World) => boolean);
  validate?(value: unknown): boolean;
  /** Defaults to whether `read` declares the `viewer` parameter. */
  readonly perViewer?: boolean;
}

export interface StateSchema<Entity = object, World = object, CharacterState = Viewer> {
  /** What is sent, by name. */
  readonly fields: Readonly<Record<string, StateField<Entity, World, CharacterState>>>;
  /** Whether the entity is replicated to a viewer at all; defaults to true. */
  visible?(entity: Entity, viewer: CharacterState | undefined, world: World): boolean;
  /** The viewer who receives the "owner" fields. */
  owner?(entity: Entity, world: World): object | undefined;
  /** The team that receives the "team" fields; defaults to the entity's `team`. */
  team?(entity: Entity, world: World): unknown;
  /** Always relevant: replicated at any distance. */
  readonly always?: boolean | ((entity: Entity, world: World) => boolean);
}

interface Readable {
  readonly visibility: unknown;
  read(...args: never[]): unknown;
}

/** What a client receives of a schema's entities. Fields that aren't public may be missing. */
export type StateOf<Schema extends { readonly fields: Readonly<Record<string, Readable>> }> = {
  readonly [Name in keyof Schema['fields']]:
    | ReturnType<Schema['fields'][Name]['read']>
    | (Schema['fields'][Name]['visibility'] extends 'public' ? never : undefined);
};

export interface FieldType extends StateField {
  readonly name: string;
  /** For messages: the type's id and the name. */
  readonly path: string;
  /** Index in the type's `fields`. */
  readonly index: number;
  readonly perViewer: boolean;
  /** Whether everyone who sees the entity sees the same value. */
  readonly isOpen: boolean;
}

export interface StateType extends Omit<StateSchema, 'fields'> {
  readonly id: string;
  readonly fields: readonly FieldType[];
  readonly open: readonly FieldType[];
  /** The other fields, which depend on the viewer. */
  readonly restricted: readonly FieldType[];
  /** Those of them that others than the owner may see. */
  readonly unowned: readonly FieldType[];
  /** Whether everyone sees all of an entity. */
  readonly isOpen: boolean;
  /** Whether the position, if there is one, is in an open field. */
  readonly hasOpenPosition: boolean;
}

const ID = /^[a-z][a-z0-9_.:-]*$/;
const VISIBILITIES: readonly unknown[] = ['public', 'owner', 'team'];

const isMissingOrFunction = (value: unknown): boolean => value === undefined || typeof value === 'function';

/** Validates and compiles a schema, which may come from a package. */
export function stateType(id: string, schema: StateSchema, known: ReadonlyMap<string, unknown>): StateType {
  const { fields, visible, owner, team, always = false } = isRecord(schema) ? schema : ({} as StateSchema);
  const check = (holds: boolean, message: string): void => {
    if (!holds) throw new Error(message);
  };
  check(typeof id === 'string' && ID.test(id) && !known.has(id), `Invalid or duplicate state type: ${id}`);
  check(isRecord(fields) && Object.keys(fields).length > 0, 'State type needs declared fields');
  check([visible, owner, team].every(isMissingOrFunction), 'State policies must be functions');
  check(
    typeof always === 'boolean' || typeof always === 'function',
    'State "always" must be a boolean or function',
  );
  for (const [name, field] of Object.entries(fields)) {
    check(
      typeof field?.read === 'function' &&
        (typeof field.visibility === 'function' || VISIBILITIES.includes(field.visibility)),
      `Field ${id}.${name} needs read and visibility`,
    );
    check(isMissingOrFunction(field.validate), 'Field validator must be a function');
    check(['undefined', 'boolean'].includes(typeof field.perViewer), 'Field perViewer must be a boolean');
  }
  // One object shape keeps access monomorphic: fields are read thousands of times per tick.
  const all = Object.entries(fields).map(([name, field], index) => {
    const { read, visibility, validate, perViewer = read.length >= 3 } = field;
    const isOpen = visibility === 'public' && !perViewer;
    return Object.freeze({
      name,
      path: `${id}.${name}`,
      index,
      read,
      visibility,
      validate,
      perViewer,
      isOpen,
    });
  });
  const restricted = all.filter(({ isOpen }) => !isOpen);
  return {
    id,
    visible,
    owner,
    team,
    always,
    fields: all,
    open: all.filter(({ isOpen }) => isOpen),
    restricted,
    unowned: restricted.filter(({ visibility }) => visibility !== 'owner'),
    isOpen: restricted.length === 0 && !visible,
    hasOpenPosition: !restricted.some(({ name }) => canHoldPosition(name)),
  };
}
