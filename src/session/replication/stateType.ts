// What is told of entities of a kind, and to whom.
import { isRecord } from '#core/plainData.ts';

/** Somebody in the world, as whose eyes and rights a recipient sees it. */
export interface Viewer {
  readonly team?: unknown;
}

/** Anything but true, of any of these functions, means no. */
export interface StateField<Entity = object, World = object, Person = Viewer> {
  /**
   * Answers plain data; what is frozen counts as constant all through. Only what is read `perViewer` gets to know the
   * viewer: the others share one value.
   */
  read(entity: Entity, world: World, viewer?: Person): unknown;
  readonly visibility:
    | 'public'
    | 'owner'
    | 'team'
    | ((entity: Entity, viewer: Person | undefined, world: World) => boolean);
  validate?(value: unknown): boolean;
  readonly perViewer?: boolean;
}

export interface StateSchema<Entity = object, World = object, Person = Viewer> {
  readonly fields: Readonly<Record<string, StateField<Entity, World, Person>>>;
  /** Whether a recipient sees the entity at all; everybody does when missing. */
  visible?(entity: Entity, viewer: Person | undefined, world: World): boolean;
  /** Whom its "owner" fields are for. */
  owner?(entity: Entity, world: World): object | undefined;
  /** Whose "team" fields these are; its own `team` when missing. */
  team?(entity: Entity, world: World): unknown;
  /** Told however far away it is. */
  readonly always?: boolean | ((entity: Entity, world: World) => boolean);
}

export interface FieldType extends StateField {
  readonly name: string;
  /** Its place among the fields of the type. */
  readonly index: number;
  readonly perViewer: boolean;
}

export interface StateType extends Omit<StateSchema, 'fields'> {
  readonly id: string;
  readonly fields: readonly FieldType[];
  /** The fields that are the same for all who have the same rights, and the others. */
  readonly shared: readonly FieldType[];
  readonly personal: readonly FieldType[];
}

const ID = /^[a-z][a-z0-9_.:-]*$/;
const VISIBILITIES: readonly unknown[] = ['public', 'owner', 'team'];

const isMissingOrFunction = (value: unknown): boolean => value === undefined || typeof value === 'function';

/** Packages declare types too: nothing is taken for granted. */
export function stateType(id: string, schema: StateSchema, known: ReadonlyMap<string, unknown>): StateType {
  const { fields, visible, owner, team, always = false } = isRecord(schema) ? schema : ({} as StateSchema);
  const check = (holds: boolean, sentence: string): void => {
    if (!holds) throw new Error(sentence);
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
  // All of one shape: they are looked at thousands of times a tick.
  const all = Object.entries(fields).map(([name, { read, visibility, validate, perViewer = false }], index) =>
    Object.freeze({ name, index, read, visibility, validate, perViewer }),
  );
  const isShared = ({ visibility, perViewer }: FieldType): boolean =>
    typeof visibility !== 'function' && !perViewer;
  return {
    ...{ id, visible, owner, team, always },
    fields: all,
    shared: all.filter(isShared),
    personal: all.filter((field) => !isShared(field)),
  };
}
