import type { StateSchema } from '#session/replication/stateType.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { CorpseRecord } from '#simulation/corpses/corpseRecord.ts';
import type { ReplicationSource } from './replicationSource.ts';

const visibility = 'public';

export const CORPSE_STATE = {
  fields: {
    identity: {
      visibility,
      read: ({ id, actor, name }, { replication }) => ({ id, actor: replication.id(actor) ?? null, name }),
    },
    transform: {
      visibility,
      read: ({ position, body }) => ({ position: position.toArray(), points: body?.snapshot() ?? null }),
    },
    state: {
      visibility,
      read: ({ phase, lootable, createdAt, bodyExpiresAt, lootExpiresAt }) => ({
        phase,
        lootable,
        createdAt,
        bodyExpiresAt,
        lootExpiresAt,
      }),
    },
  },
} satisfies StateSchema<CorpseRecord, ReplicationSource, Character>;
