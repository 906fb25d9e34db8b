// Names in a map's definition that lead nowhere, so that nothing else would report them.
import { nearestName } from '#core/nearestName.ts';
import type { BuiltMap } from './builtMap.ts';
import type { MapDefinition } from './mapDefinition.ts';

interface MapMistake {
  /** The member of the definition that is wrong. */
  readonly member: keyof MapDefinition & string;
  readonly problem: string;
}

/** A city lacks some districts on purpose, so only likely misspellings count. */
export function mapMistakes({ def, districts, anchors }: BuiltMap): MapMistake[] {
  const { bases = [], objectives = [], pickups = [], start } = def;
  const places = [...anchors.keys()];
  const misspelt = (
    member: MapMistake['member'],
    field: string,
    names: readonly (string | undefined)[],
    known: readonly string[],
  ): MapMistake[] =>
    names.flatMap((name) => {
      const meant = name === undefined || known.includes(name) ? undefined : nearestName(name, known);
      if (meant === undefined) return [];
      return [{ member, problem: `${field} names an unknown place "${name}". Did you mean "${meant}"?` }];
    });
  return [
    ...bases.flatMap((base, index) =>
      misspelt('bases', `bases[${index}].districts`, base.districts, districts),
    ),
    ...objectives.flatMap(({ pos, block }, index): MapMistake[] =>
      pos || block ? [] : [{ member: 'objectives', problem: `objectives[${index}] needs a pos of { x, z }` }],
    ),
    ...pickups.flatMap(({ at }, index) => misspelt('pickups', `pickups[${index}].at`, [at], places)),
    ...misspelt('start', 'start', [start], places),
  ];
}
