// Types in words that need no knowledge of TypeScript.
import type { Checker, Type, UnionType } from 'typescript/sync';

export interface TypeReader {
  readonly checker: Checker;
  /** The titles of the types that have tables of their own, by type name. Fields link to these. */
  readonly titles: ReadonlyMap<string, string>;
}

/** Plain data, which nests without end. */
const PLAIN_DATA = new Set(['PlainRecord', 'PlainValue']);
const LISTS = new Set(['Array', 'ReadonlyArray']);
/** Expands the type's own alias when printed. */
const IN_TYPE_ALIAS = 1 << 23;

/** A type's name: its alias, or else its declaration's. */
const nameOf = (type: Type): string => type.getAliasSymbol()?.name ?? type.getSymbol()?.name ?? '';

export const anchorOf = (title: string): string => title.toLowerCase().replaceAll(' ', '-');

/** The members of a union, or the type itself. */
export const membersOf = (type: Type): readonly Type[] => (type.isUnionType() ? type.getTypes() : [type]);

/** The names of options objects. Their fields say more. */
const OPTIONS_OBJECTS =
  /^(aim|cause|changes|filter|hit|how|message|options|placement|rules?|settings|volume|which|within)$/;
const MAX_LISTED_FIELDS = 16;

/** A function's parameters, such as "(context, dt)" or "(actor, { reach, height })"; undefined for other types. */
export function parameterNames({ checker }: TypeReader, type: Type): string | undefined {
  const [signature] = type.getCallSignatures();
  const names = signature?.getParameters().map((parameter) => {
    const name = parameter.name.replace(/^_+/, '');
    const given = OPTIONS_OBJECTS.test(name)
      ? checker.getTypeOfSymbol(parameter).getNonNullableType()
      : undefined;
    const fields = given && isRecordType(given) ? given.getProperties() : [];
    const isListed = fields.length > 0 && fields.length <= MAX_LISTED_FIELDS;
    return isListed ? `{ ${fields.map((field) => field.name).join(', ')} }` : name;
  });
  return names && `(${names.join(', ')})`;
}

export function plainType(reader: TypeReader, type: Type): string {
  const { checker, titles } = reader;
  const name = nameOf(type);
  const title = titles.get(name);
  if (title !== undefined) return `[${title}](#${anchorOf(title)})`;
  if (PLAIN_DATA.has(name)) return 'plain data';
  if (type.getCallSignatures().length > 0) return 'function';
  if (type.getConstructSignatures().length > 0) return 'class';
  if (type.isTupleType()) {
    const text = checker.typeToString(type, undefined, IN_TYPE_ALIAS).replace(/^readonly /, '');
    return `\`${text.replaceAll(/(\w+): \w+/g, '$1')}\``;
  }
  const element = elementOf(type);
  if (element) return `list of ${plural(plainType(reader, element))}`;
  if (type.isUnionType()) return unionText(reader, type);
  if (type.isTypeParameter()) {
    const constraint = type.getConstraint();
    return constraint ? plainType(reader, constraint) : 'any';
  }
  if (type.isLiteralType()) return `\`${JSON.stringify(type.value)}\``;
  if (type.isIntrinsicType()) return type.intrinsicName === 'unknown' ? 'any' : type.intrinsicName;
  const byId = idsOf(type);
  if (byId) return `object of ${plural(plainType(reader, byId))}`.replace(' of any', '');
  const alike = alikeFields(reader, type);
  return alike ? `object of ${plural(alike.type)}: ${alike.names}` : 'object';
}

function unionText(reader: TypeReader, union: UnionType): string {
  const texts = new Set(union.getTypes().map((member) => plainType(reader, member)));
  const isBoolean = texts.has('`true`') && texts.has('`false`');
  const listed = [...texts].filter((text) => !isBoolean || !/^`(true|false)`$/.test(text));
  if (isBoolean) listed.push('boolean');
  return listed.join(listed.every((text) => text.startsWith('`')) ? ', ' : ' or ');
}

const plural = (text: string): string =>
  text.replaceAll(/(^| or )(list|object|number|string|boolean)\b/g, '$1$2s');

const elementOf = (type: Type): Type | undefined =>
  LISTS.has(type.getSymbol()?.name ?? '') ? type.getNumberIndexType() : undefined;

/** The type of the values under names of the author's choice. */
const idsOf = (type: Type): Type | undefined =>
  type.getProperties().length > 0 ? undefined : type.getStringIndexType();

const MIN_ALIKE = 3;

/** The fields of a record whose names say all: they have no comments, and one type. */
function alikeFields(reader: TypeReader, type: Type): { type: string; names: string } | undefined {
  const fields = type.getProperties();
  const { checker } = reader;
  if (fields.length < MIN_ALIKE || fields.some((field) => field.getDocumentationComment(checker)))
    return undefined;
  const [text, ...others] = new Set(
    fields.map((field) => plainType(reader, checker.getTypeOfSymbol(field).getNonNullableType())),
  );
  if (text === undefined || others.length > 0) return undefined;
  return { type: text, names: fields.map(({ name }) => `\`${name}\``).join(', ') };
}

export const isRecordType = (type: Type): boolean => type.isObjectType() || type.isIntersectionType();

interface FoundRecord {
  readonly record: Type;
  /** What leads from the field to the record: nothing, "[]" or ".<id>". */
  readonly suffix: string;
}

/** The records in a field whose fields are listed with it: its value, or the values in a list or by id. */
export function recordsIn(reader: TypeReader, type: Type, suffix = ''): FoundRecord[] {
  if (reader.titles.has(nameOf(type)) || PLAIN_DATA.has(nameOf(type))) return [];
  return membersOf(type).flatMap((member): FoundRecord[] => {
    const name = nameOf(member);
    if (reader.titles.has(name) || PLAIN_DATA.has(name)) return [];
    if (member.getCallSignatures().length > 0 || member.isTupleType()) return [];
    const element = elementOf(member);
    if (element) return recordsIn(reader, element, `${suffix}[]`);
    const byId = idsOf(member);
    if (byId) return recordsIn(reader, byId, `${suffix}.<id>`);
    return isRecordType(member) && !alikeFields(reader, member) ? [{ record: member, suffix }] : [];
  });
}
