// The replicated state of projectiles, ordnance and smoke.
import type { StateSchema } from '#session/replication/stateType.ts';
import type { OrdnanceRecord } from '#simulation/combat/ordnance/ordnance.ts';
import type { FlightRecord } from '#simulation/combat/projectiles/flightSystem.ts';
import type { ProjectileRecord } from '#simulation/combat/projectiles/projectileRecord.ts';
import type { SmokeCloud } from '#simulation/smoke/smokeField.ts';

const visibility = 'public';

const flight = ({ mesh, vel, life }: FlightRecord, kind: string) => ({
  position: mesh.position.toArray(),
  rotation: mesh.quaternion.toArray(),
  velocity: vel.toArray(),
  kind,
  life,
});

function kindOf({ def }: ProjectileRecord): string {
  if (def?.smoke) return 'smoke';
  return def?.fuse ? 'grenade' : 'rock';
}

export const PROJECTILE_STATE = {
  fields: { flight: { visibility, read: (record) => flight(record, kindOf(record)) } },
} satisfies StateSchema<ProjectileRecord>;

export const ORDNANCE_STATE = {
  fields: { flight: { visibility, read: (record) => flight(record, record.look) } },
} satisfies StateSchema<OrdnanceRecord>;

export const SMOKE_STATE = {
  fields: {
    volume: {
      visibility,
      read: ({ pos, radius, size, density, age, duration }) => ({
        position: [pos.x, pos.y, pos.z],
        radius,
        size,
        density,
        age,
        duration,
      }),
    },
  },
} satisfies StateSchema<SmokeCloud>;
