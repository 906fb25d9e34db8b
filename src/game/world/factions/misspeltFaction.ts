import { nearestName } from '#core/nearestName.ts';

/** The teams of players whose mode gives them none. They resemble a faction "players". */
const OWN_TEAM = /^player-\d+$/;

/** Without what tells apart the members of a series, such as "team2", "teamB" or "team-b". */
const stemOf = (id: string): string => id.replace(/\d+|(?<=[a-z])[A-Z]$|(?<=[-_. ])[a-z]$/g, '');

/**
 * Says which of the defined factions an unknown id was probably meant to be. Undefined if none: a team needs no faction,
 * and "team3" is no misspelt "team2".
 */
export function misspeltFaction(id: string, defined: ReadonlyMap<string, unknown>): string | undefined {
  if (typeof id !== 'string' || defined.has(id) || OWN_TEAM.test(id)) return undefined;
  const others = [...defined.keys()].filter((other) => stemOf(other) !== stemOf(id));
  const meant = nearestName(id, others);
  return meant === undefined ? undefined : `There is no faction "${id}"; did you mean "${meant}"?`;
}
