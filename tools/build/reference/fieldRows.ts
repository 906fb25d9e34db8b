// Turns a type into rows of a table: its fields, and those of the records inside it.
import type { Node } from 'typescript/ast';
import { SymbolFlags, type Type, type Symbol as TypeSymbol } from 'typescript/sync';
import { isRecord } from '#core/plainData.ts';
import {
  isRecordType,
  membersOf,
  parameterNames,
  plainType,
  recordsIn,
  type TypeReader,
} from './plainType.ts';

export interface FieldRow {
  /** Its path from the definition, such as `physics.wheels[].radius`. */
  readonly path: string;
  readonly type?: string;
  /** "required", a default value, or empty. */
  readonly value?: string;
  readonly comment: string;
}

const MAX_VALUE_LENGTH = 40;
/** The end of a comment that states the default. */
const DEFAULT = /(?:^|[;.,] )[Dd]efaults to ((?:[^.]|\.(?=\S))+)\.?$/;

interface RowOptions {
  /** A definition with all defaults applied. */
  readonly defaults?: unknown;
  /** Fields to leave out. */
  readonly omit?: readonly string[];
  /** How deep to list the fields of records inside; by default, all. */
  readonly depth?: number;
  /** Whether a package is given the record, so that nothing in it is required. */
  readonly received?: boolean;
}

/** The rows of a type's fields, depth first. */
export function fieldRows(
  reader: TypeReader,
  type: Type,
  { defaults, omit = [], depth = Infinity, received = false }: RowOptions = {},
): FieldRow[] {
  const rowsOf = (
    record: Type,
    path: string,
    values: unknown,
    outer: readonly Type[],
    levels: number,
  ): FieldRow[] => {
    const fields = record
      .getProperties()
      .filter(({ name }) => !name.startsWith('#') && (path !== '' || !omit.includes(name)))
      .toSorted((one, other) => order(one) - order(other));
    // One request to the compiler for all.
    const types = reader.checker.getTypeOfSymbol(fields);
    return fields.flatMap((field, index) => {
      const fieldType = (types[index] as Type).getNonNullableType();
      const value = isRecord(values) ? values[field.name] : undefined;
      const found = levels > 1 ? recordsIn(reader, fieldType) : [];
      const inner = found.filter(({ record }) => !outer.some(({ id }) => id === record.id));
      const row = {
        path: path + field.name + (parameterNames(reader, fieldType) ?? ''),
        type: plainType(reader, fieldType),
        ...meaning(reader, field, value),
        ...(received && { value: '' }),
      };
      const seen = [...outer, ...inner.map((found) => found.record)];
      const rows = merged(
        inner.map(({ record: found, suffix }) =>
          rowsOf(found, `${path}${field.name}${suffix}.`, suffix ? undefined : value, seen, levels - 1),
        ),
      );
      // A record that only groups its fields needs no row.
      return rows.length > 0 && row.type === 'object' && !row.comment && !row.value ? rows : [row, ...rows];
    });
  };
  const records = membersOf(type).filter(isRecordType);
  return merged(records.map((record) => rowsOf(record, '', defaults, records, depth)));
}

/** The rows of alternative records. A field that several have gets one row, and is required if all need it. */
function merged(alternatives: readonly (readonly FieldRow[])[]): FieldRow[] {
  const all = alternatives.flat();
  return [...new Set(all.map(({ path }) => path))].map((path) => {
    const rows = all.filter((row) => row.path === path);
    const types = new Set(rows.map(({ type }) => type));
    const isNeeded = rows.length === alternatives.length && rows.every(({ value }) => value === 'required');
    const value = rows.find((row) => row.value !== 'required')?.value;
    const comment = rows.find((row) => row.comment)?.comment ?? '';
    return { path, type: [...types].join(', '), value: isNeeded ? 'required' : (value ?? ''), comment };
  });
}

const isOptional = ({ flags }: TypeSymbol): boolean => (flags & SymbolFlags.Optional) !== 0;

/** Required fields come first, and of these the kind. */
const order = (field: TypeSymbol): number => (field.name === 'kind' ? 0 : isOptional(field) ? 2 : 1);

function meaning(
  { checker }: TypeReader,
  field: TypeSymbol,
  known: unknown,
): Required<Pick<FieldRow, 'value' | 'comment'>> {
  const comment = field.getDocumentationComment(checker).replaceAll(/\s+/g, ' ').trim();
  if (!isOptional(field)) return { value: 'required', comment };
  const [stated = '', written = ''] = DEFAULT.exec(comment) ?? [];
  const text = known === undefined || isRecord(known) ? '' : JSON.stringify(known);
  const value = text !== '' && text.length <= MAX_VALUE_LENGTH ? text : written;
  const rest = comment.slice(0, comment.length - stated.length);
  return { value, comment: rest && stated ? `${rest.replace(/[.;,]$/, '')}.` : rest };
}

/** One row an event, such as "died: { character, killer }". */
export const eventRows = (reader: TypeReader, events: Type): FieldRow[] =>
  fieldRows(reader, events, { depth: 1 })
    .toSorted((one, other) => (one.path < other.path ? -1 : 1))
    .map(({ path, comment }) => {
      const symbol = events.getProperty(path);
      const fields = symbol ? reader.checker.getTypeOfSymbol(symbol).getProperties() : [];
      return { path: `${path}: { ${fields.map(({ name }) => name).join(', ')} }`, comment };
    });

/** The static fields of a class, with their initial values. */
export const staticRows = (reader: TypeReader, type: Type, options: RowOptions): FieldRow[] =>
  fieldRows(reader, type, options).map((row) => {
    const declaration = type.getProperty(row.path.replace(/\(.*/, ''))?.valueDeclaration?.resolve();
    if (!declaration) return row;
    const text = 'initializer' in declaration ? (declaration.initializer as Node | undefined)?.getText() : '';
    // A constant's name tells nothing.
    const isShown = text && text.length <= MAX_VALUE_LENGTH && !/^([A-Z]|undefined)/.test(text);
    return { ...row, value: isShown ? text : '' };
  });
