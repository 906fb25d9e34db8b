// The fields and slots of blocks, in the block editor's JSON format, and the rule for what fits a slot.
export const SUBJECT_TYPES = ['Team', 'Group', 'Character', 'Player', 'World', 'Server'];
export const GROUP_TYPES = ['Team group', 'Player group'];
const VALUE_TYPES = [
  'Number',
  'Text',
  'Boolean',
  'List',
  'Position',
  'Zone',
  'World object',
  ...SUBJECT_TYPES,
  ...GROUP_TYPES,
];

/** The type names that a slot accepts; none accepts everything. */
export type Check = string | readonly string[] | null | undefined;

/** Kinds of installed content that texts name by id. */
export type ContentKind = 'items' | 'roles' | 'objects' | 'vehicles';

export interface BlockArg {
  /** "input_value" or "input_statement" for a slot; "field_number", "field_input" or "field_dropdown" for a field. */
  readonly type: string;
  /** By which the block's functions ask for it. */
  readonly name: string;
  /** For a slot: the types that fit, such as "Number". */
  readonly check?: Check;
  readonly optional?: boolean;
  /** For a slot that takes an id: of what. */
  readonly content?: ContentKind;
  /** Context names for the blocks plugged in. */
  readonly provides?: readonly string[];
  /** The initial text of an input field. */
  readonly text?: string;
  /** The initial value of a number. */
  readonly value?: unknown;
  readonly min?: number;
  readonly max?: number;
  readonly precision?: number;
  readonly options?: readonly (readonly [label: string, value: string])[];
}

export const slot = (name: string, check?: Check): BlockArg => ({ type: 'input_value', name, check });
export const optionalSlot = (name: string, check?: Check): BlockArg => ({
  ...slot(name, check),
  optional: true,
});
export const idSlot = (name: string, content: ContentKind): BlockArg => ({ ...slot(name, 'Text'), content });
export const body = (name: string, check?: Check): BlockArg => ({
  type: 'input_statement',
  name,
  ...(check && { check }),
});
export const text = (name: string, value: string): BlockArg => ({ type: 'field_input', name, text: value });
export const dropdown = (name: string, options: BlockArg['options']): BlockArg => ({
  type: 'field_dropdown',
  name,
  options,
});

/** With bounds, it takes whole numbers. */
export const number = (name: string, value: number, min?: number, max?: number): BlockArg => ({
  type: 'field_number',
  name,
  value,
  ...(min !== undefined && { min, max, precision: 1 }),
});

/** The checks that a block with this output satisfies. A "Value" is checked when the block runs. */
export function outputChecks(type: string): string[] {
  if (type === 'Value') return ['Value', ...VALUE_TYPES];
  return VALUE_TYPES.includes(type) ? [type, 'Value'] : [type];
}

export const blockFits = (check: Check, type: string): boolean =>
  !check ||
  outputChecks(type).some((name) => (typeof check === 'string' ? check === name : check.includes(name)));
