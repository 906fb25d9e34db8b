import { sameData } from '#core/plainData.ts';
import type { MATCH_STATE } from '#game/replication/matchState.ts';
import type { RoundResult } from '#game/world/rounds/runningMode.ts';
import type { StateOf } from '#session/replication/stateType.ts';
import type { Replica, ReplicaKind } from './replicaKind.ts';

/** The round itself: its factions, rules, lighting and time of day. */
export const MATCH_REPLICA: ReplicaKind<StateOf<typeof MATCH_STATE>, Replica & { lighting?: object }> = {
  create: () => ({ entity: {} }),

  apply(host, replica, { rules, factions }, changed) {
    const { daylight, lighting } = host.world;
    if (changed.has('factions')) host.world.factions.begin(factions);
    if (!rules) return;
    host.match = rules;
    host.world.result = (rules.result ?? null) as RoundResult | null;
    if (rules.daynight === true && !daylight.running) daylight.start(rules.hour ?? 12);
    if (rules.daynight === false && daylight.running) daylight.stop();
    if (!rules.lighting || sameData(rules.lighting, replica.lighting)) return;
    replica.lighting = rules.lighting;
    lighting.configure(rules.lighting);
  },

  blend({ world: { daylight } }, _replica, { rules }) {
    if (!daylight.running || !Number.isFinite(rules?.hour)) return;
    daylight.hour = Number(rules?.hour) % 24;
    daylight.level();
  },
};
