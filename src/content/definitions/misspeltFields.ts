import { nearestName } from '#core/nearestName.ts';

type Fields = Readonly<Record<string, unknown>>;

interface MisspeltField {
  /** The known field, which may be present too, as in a changed copy. */
  readonly meant: string;
  readonly problem: string;
}

/** What definitions and options call one thing. */
const SYNONYMS: readonly (readonly string[])[] = [
  ['at', 'pos', 'position'],
  ['label', 'name', 'title'],
  ['behaviors', 'add'],
];

/** Finds the unknown fields that resemble an absent known one. Others may be the package's own. */
export function misspeltFields(
  subject: string,
  given: Fields,
  known: readonly string[],
  path = '',
): MisspeltField[] {
  const unknown = Object.keys(given).filter((field) => !known.includes(field));
  if (unknown.length === 0) return [];
  const absent = known.filter((field) => given[field] === undefined || given[field] === null);
  return unknown.flatMap((field) => {
    const meant =
      known.find((name) => isSameWord(name, field)) ??
      absent.find((name) => SYNONYMS.some((names) => names.includes(name) && names.includes(field))) ??
      nearestName(field, absent);
    if (meant === undefined) return [];
    return [
      { meant, problem: `${subject} has an unknown field "${path}${field}"; did you mean "${meant}"?` },
    ];
  });
}

const isSameWord = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase();
