import { isRecord } from '#core/plainData.ts';
import type { StateSchema } from '#session/replication/stateType.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { MatchHooks, ReplicationSource } from './replicationSource.ts';

/** The running mode's state, replicated to all clients regardless of distance. */
export const MATCH_STATE = {
  always: true,
  fields: {
    rules: {
      visibility: 'public',
      read(mode, world) {
        const { map, modeId, state, result, winner, daylight, lighting, guard } = world;
        const match = guard.run('The mode hook matchState', () => mode.matchState?.(), undefined);
        return {
          map: map.def.id ?? null,
          mode: modeId ?? null,
          state,
          result,
          winner: (isRecord(winner) ? winner.id : winner) ?? null,
          hour: daylight.hour,
          daynight: daylight.running,
          lighting: lighting.value,
          remaining: match?.remaining ?? null,
          teams: match?.teams ?? [],
        };
      },
    },
    // They hardly ever change, unlike the rules with their clocks.
    factions: { visibility: 'public', read: (_mode, { factions }) => factions.definitions() },
  },
} satisfies StateSchema<Partial<MatchHooks>, ReplicationSource, Character>;
