// Preferences that a mode lets players choose before joining (team, class, colour). The mode has the final say.
import { isFiniteNumber } from '#core/checks.ts';
import { clamp } from '#core/math.ts';
import { cloneData, fieldsOf, isRecord, ownValue } from '#core/plainData.ts';

export type PlayerChoice = boolean | number | string;
export type PlayerChoices = Readonly<Record<string, PlayerChoice>>;

interface FieldBase {
  readonly id: string;
  readonly label?: string;
  /** The mode command that requests the chosen value. */
  readonly command?: string;
  /** False hides the field in the launcher. */
  readonly launcher?: boolean;
  readonly default?: unknown;
}
interface IdField extends FieldBase {
  /** Any string that is a valid id. */
  readonly type: 'id';
}
interface BooleanField extends FieldBase {
  readonly type: 'boolean';
}
interface SelectField extends FieldBase {
  readonly type: 'select';
  readonly options: readonly { readonly value: string; readonly label?: string }[];
}
interface NumberField extends FieldBase {
  readonly type: 'number';
  readonly min: number;
  readonly max: number;
  /** Defaults to 1. */
  readonly step?: number;
}
export type PlayerField = IdField | BooleanField | SelectField | NumberField;

/** The map data passed to a mode's `playerFields` function. */
interface MapInfo {
  readonly id?: string;
  readonly label?: string;
  readonly bases: readonly unknown[];
}

interface PlayerMode {
  readonly playerFields?: unknown;
}

/** A built map or a catalogue entry. */
interface FieldMap {
  readonly id?: string;
  readonly label?: string;
  readonly def?: { readonly id: string; readonly label: string };
  readonly bases?: readonly unknown[];
}

const MAX_FIELDS = 32;
const MAX_OPTIONS = 128;
/** "modelId" is sent with every join. */
const RESERVED = new Set(['__proto__', 'prototype', 'constructor', 'modelId']);

/** A valid id or value in modes, player choices and saved choices. */
const isChoiceId = (value: unknown): value is string =>
  typeof value === 'string' && /^[\w.:-]{1,64}$/.test(value);
/** A choice id that is also safe as a record key. */
export const isFieldId = (value: unknown): value is string => isChoiceId(value) && !RESERVED.has(value);

const isOption = (value: unknown): boolean => isRecord(value) && isChoiceId(value.value);

/** Returns validated copies of a mode's fields for a map; throws on the first error. */
export function playerFields({ playerFields: declared = [] }: PlayerMode, map: FieldMap = {}): PlayerField[] {
  const fields: unknown = typeof declared === 'function' ? declared(mapInfo(map)) : declared;
  if (!Array.isArray(fields) || fields.length > MAX_FIELDS) {
    throw new Error(`A mode may declare up to ${MAX_FIELDS} player fields`);
  }
  const taken = new Set<unknown>();
  return fields.map((field: unknown) => {
    checkField(field, taken);
    taken.add(field.id);
    return cloneData(field) as unknown as PlayerField;
  });
}

const mapInfo = ({ def, id, label, bases = [] }: FieldMap): MapInfo =>
  cloneData({ id: def?.id ?? id, label: def?.label ?? label, bases });

function checkField(
  field: unknown,
  taken: ReadonlySet<unknown>,
): asserts field is Record<string, unknown> & { id: string } {
  if (!isRecord(field) || !isFieldId(field.id) || taken.has(field.id)) {
    throw new Error('Invalid or duplicate player field');
  }
  const { type, command, options, min, max, step } = field;
  if (type !== 'id' && type !== 'select' && type !== 'boolean' && type !== 'number') {
    throw new Error(`Unsupported player field type: ${type}`);
  }
  if (command !== undefined && !isChoiceId(command)) throw new Error('Invalid player preference command');
  const hasOptions =
    Array.isArray(options) && options.length > 0 && options.length <= MAX_OPTIONS && options.every(isOption);
  if (type === 'select' && !hasOptions) throw new Error('Player select fields need valid options');
  const hasBounds = isFiniteNumber(min) && isFiniteNumber(max) && min <= max;
  const hasStep = step === undefined || (isFiniteNumber(step) && step > 0);
  if (type === 'number' && !(hasBounds && hasStep)) {
    throw new Error('Player number fields need finite bounds');
  }
}

/** Returns the value coerced to the field, or undefined if it is invalid. */
function accepted(field: PlayerField, value: unknown): PlayerChoice | undefined {
  if (field.type === 'boolean') return typeof value === 'boolean' ? value : undefined;
  if (field.type === 'select') return field.options.find((option) => option.value === value)?.value;
  if (field.type === 'id') return isChoiceId(value) ? value : undefined;
  if (!isFiniteNumber(value)) return undefined;
  const { min, max, step = 1 } = field;
  return clamp(min + Math.round((value - min) / step) * step, min, max);
}

const defaultValue = (field: PlayerField): PlayerChoice | undefined =>
  accepted(field, field.default ?? (field.type === 'select' ? field.options[0]?.value : undefined));

/** Returns a valid value for each field id. Fields with no valid value are omitted. */
export function playerValues(
  mode: PlayerMode,
  map?: FieldMap,
  given: unknown = {},
  { defaults = true }: { readonly defaults?: boolean } = {},
): Record<string, PlayerChoice> {
  return valuesOf(playerFields(mode, map), given, defaults);
}

function valuesOf(
  fields: readonly PlayerField[],
  given: unknown,
  defaults: boolean,
): Record<string, PlayerChoice> {
  const values: Record<string, PlayerChoice> = {};
  for (const field of fields) {
    const own = ownValue(fieldsOf(given), field.id);
    const value = accepted(field, own) ?? (defaults ? defaultValue(field) : undefined);
    if (value !== undefined) values[field.id] = value;
  }
  return values;
}

interface PreferenceCommand {
  readonly id: string;
  readonly command: string;
  readonly value: PlayerChoice;
}

/** The commands that send the player's choices to a running mode. */
export function preferenceCommands(mode: PlayerMode, map?: FieldMap, given?: unknown): PreferenceCommand[] {
  const fields = playerFields(mode, map);
  const values = valuesOf(fields, given, false);
  return fields.flatMap(({ id, command }) => {
    const value = values[id];
    return command === undefined || value === undefined ? [] : [{ id, command, value }];
  });
}

/** The preferences sent with a join request: the player's choices and model id. */
export function joinPlayerPreferences(
  mode: PlayerMode,
  map?: FieldMap,
  given: unknown = {},
): Record<string, PlayerChoice> {
  const modelId = isRecord(given) ? given.modelId : undefined;
  return { ...playerValues(mode, map, given, { defaults: false }), ...(isChoiceId(modelId) && { modelId }) };
}
