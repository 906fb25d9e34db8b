import { assert } from '#core/checks.ts';
import type { Relation } from '../language/services.ts';
import { slot, text } from '../language/slots.ts';
import { ALL_TEAMS, TeamReference } from '../language/values.ts';
import { type BlockTable, declaredName, RELATION_FIELD, shapes } from './shapes.ts';

const { value, action, reference } = shapes('Teams', 1);
const CHARACTER = slot('CHARACTER', 'Character');

export const TEAM_BLOCKS: BlockTable = {
  zb_create_team: action(
    'Create team %1',
    [text('NAME', 'New team')],
    (io) => io.rt.createTeam(io.node.id, declaredName(io)),
    {
      declaration: { reference: 'zb_team', names: 'unique' },
    },
  ),
  zb_team: reference('Team', 'Team', ({ rt, node }) => rt.team(node.ref)),
  zb_all_teams: value('All teams', [], 'Team group', () => ALL_TEAMS),
  zb_team_of: value('Team of %1', [CHARACTER], 'Team', (io) => io.rt.teamOf(io.get('CHARACTER'))),
  zb_assign_team: action('Set team of %1 to %2', [CHARACTER, slot('TEAM', 'Team')], (io) =>
    io.rt.assignTeam(io.get('CHARACTER'), io.get('TEAM')),
  ),
  zb_relationship: action(
    'Set relationship between %1 and %2 to %3',
    [slot('LEFT', 'Team'), slot('RIGHT', 'Team'), RELATION_FIELD],
    (io) => {
      const [left, right] = [io.get('LEFT'), io.get('RIGHT')];
      assert(
        left instanceof TeamReference && right instanceof TeamReference,
        'Choose two existing teams to set their relationship.',
      );
      io.rt.setRelationship(left, right, io.fields.RELATION as Relation);
    },
  ),
};
