import { nearestName } from '#core/nearestName.ts';

type Fields = Readonly<Record<string, unknown>>;

interface MisspeltField {
  /** The known field, which may be present too, as in a changed copy. */
  readonly meant: string;
  readonly problem: string;
}

/** Finds the unknown fields that resemble an absent known one. Others may be the package's own. */
export function misspeltFields(
  subject: string,
  given: Fields,
  known: readonly string[],
  path = '',
): MisspeltField[] {
  const absent = known.filter((field) => given[field] === undefined || given[field] === null);
  return Object.keys(given).flatMap((field) => {
    if (known.includes(field)) return [];
    const meant = known.find((name) => isSameWord(name, field)) ?? nearestName(field, absent);
    if (meant === undefined) return [];
    return [
      { meant, problem: `${subject} has an unknown field "${path}${field}"; did you mean "${meant}"?` },
    ];
  });
}

const isSameWord = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase();
