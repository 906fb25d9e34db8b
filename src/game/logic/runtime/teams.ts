import { assert } from '#core/checks.ts';
import type { TeamServices } from '../language/services.ts';
import { TeamReference } from '../language/values.ts';
import type { LogicRuntimeHost } from './host.ts';
import type { References } from './references.ts';

/** Teams are the host's factions. `names` receives the name of each team that is created, by its id. */
export function teamServices(
  host: LogicRuntimeHost,
  references: References,
  names: Map<string, string>,
): TeamServices {
  const created = new Map<string | undefined, TeamReference>();
  return {
    createTeam(declaration, name) {
      if (created.has(declaration)) return;
      const id = host.createTeam(declaration, name);
      created.set(declaration, new TeamReference(id));
      names.set(id, name);
    },
    team(declaration) {
      const team = created.get(declaration);
      assert(team, 'Create this team before using it.');
      return team;
    },
    teamOf(character) {
      const body = references.body(character);
      const id = body && host.teamOf(body);
      return id === undefined ? undefined : new TeamReference(id);
    },
    assignTeam(character, team) {
      const body = references.requireBody(character);
      assert(team instanceof TeamReference && host.hasTeam(team.id), 'Choose an existing team.');
      host.assignTeam(body, team.id);
    },
    setRelationship: (left, right, relation) => host.setRelationship(left.id, right.id, relation),
  };
}
