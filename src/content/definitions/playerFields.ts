// What a mode lets players choose before they join: a side, a class, a colour. The mode still decides what they get.
import { clamp } from '#core/math.ts';
import { cloneData, isRecord } from '#core/plainData.ts';

export type PlayerChoice = boolean | number | string;
export type PlayerChoices = Readonly<Record<string, PlayerChoice>>;

interface FieldBase {
  readonly id: string;
  readonly label?: string;
  /** The command of the mode that asks for the chosen value. */
  readonly command?: string;
  /** False keeps it out of the launcher. */
  readonly launcher?: boolean;
  readonly default?: unknown;
}
interface IdField extends FieldBase {
  /** Any text that can be an id. */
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
  /** 1 when absent. */
  readonly step?: number;
}
export type PlayerField = IdField | BooleanField | SelectField | NumberField;

/** What a mode hears of the map that its fields are for. */
export interface MapInfo {
  readonly id?: string;
  readonly label?: string;
  readonly bases: readonly unknown[];
}

export interface PlayerMode {
  readonly playerFields?: unknown;
}

/** A built map, or one of the catalogue. */
export interface FieldMap {
  readonly id?: string;
  readonly label?: string;
  readonly def?: { readonly id: string; readonly label: string };
  readonly bases?: readonly unknown[];
}

const MOST_FIELDS = 32;
const MOST_OPTIONS = 128;
/** "modelId" goes with every join. */
const RESERVED = new Set(['__proto__', 'prototype', 'constructor', 'modelId']);

/** Ids and values that modes, players and saved choices may name. */
export const isChoiceId = (value: unknown): value is string =>
  typeof value === 'string' && /^[\w.:-]{1,64}$/.test(value);
/** The same for what choices are filed under. */
export const isFieldId = (value: unknown): value is string => isChoiceId(value) && !RESERVED.has(value);

const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);
const isOption = (value: unknown): boolean => isRecord(value) && isChoiceId(value.value);

/** The fields of a mode on a map, as copies; throws what is wrong first. */
export function playerFields({ playerFields: declared = [] }: PlayerMode, map: FieldMap = {}): PlayerField[] {
  const fields: unknown = typeof declared === 'function' ? declared(mapInfo(map)) : declared;
  if (!Array.isArray(fields) || fields.length > MOST_FIELDS) {
    throw new Error(`A mode may declare up to ${MOST_FIELDS} player fields`);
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
    Array.isArray(options) && options.length > 0 && options.length <= MOST_OPTIONS && options.every(isOption);
  if (type === 'select' && !hasOptions) throw new Error('Player select fields need valid options');
  const hasBounds = isNumber(min) && isNumber(max) && min <= max;
  const hasStep = step === undefined || (isNumber(step) && step > 0);
  if (type === 'number' && !(hasBounds && hasStep)) {
    throw new Error('Player number fields need finite bounds');
  }
}

/** The value, if the field takes it. */
function accepted(field: PlayerField, value: unknown): PlayerChoice | undefined {
  if (field.type === 'boolean') return typeof value === 'boolean' ? value : undefined;
  if (field.type === 'select') return field.options.find((option) => option.value === value)?.value;
  if (field.type === 'id') return isChoiceId(value) ? value : undefined;
  if (!isNumber(value)) return undefined;
  const { min, max, step = 1 } = field;
  return clamp(min + Math.round((value - min) / step) * step, min, max);
}

const usual = (field: PlayerField): PlayerChoice | undefined =>
  accepted(field, field.default ?? (field.type === 'select' ? field.options[0]?.value : undefined));

/** A valid value for each field, by its id. A field without any has none. */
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
    const own = isRecord(given) && Object.hasOwn(given, field.id) ? given[field.id] : undefined;
    const value = accepted(field, own) ?? (defaults ? usual(field) : undefined);
    if (value !== undefined) values[field.id] = value;
  }
  return values;
}

export interface PreferenceCommand {
  readonly id: string;
  readonly command: string;
  readonly value: PlayerChoice;
}

/** The commands that ask a running mode for what the player chose. */
export function preferenceCommands(mode: PlayerMode, map?: FieldMap, given?: unknown): PreferenceCommand[] {
  const fields = playerFields(mode, map);
  const values = valuesOf(fields, given, false);
  return fields.flatMap(({ id, command }) => {
    const value = values[id];
    return command === undefined || value === undefined ? [] : [{ id, command, value }];
  });
}

/** What goes with a join: what the player chose, and the model. */
export function joinPlayerPreferences(
  mode: PlayerMode,
  map?: FieldMap,
  given: unknown = {},
): Record<string, PlayerChoice> {
  const modelId = isRecord(given) ? given.modelId : undefined;
  return { ...playerValues(mode, map, given, { defaults: false }), ...(isChoiceId(modelId) && { modelId }) };
}
