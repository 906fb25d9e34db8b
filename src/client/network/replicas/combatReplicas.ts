// The replicas of projectiles, ordnance and smoke.
import { V } from '#core/vector.ts';
import type { ORDNANCE_STATE, PROJECTILE_STATE, SMOKE_STATE } from '#game/replication/combatStates.ts';
import type { Object3D } from '#scene/three.ts';
import type { StateOf } from '#session/replication/stateType.ts';
import type { SmokeCloud } from '#simulation/smoke/smokeField.ts';
import { blendPose, saneVector } from './interpolation.ts';
import type { Replica, ReplicaKind } from './replicaKind.ts';

type FlightFields = StateOf<typeof PROJECTILE_STATE | typeof ORDNANCE_STATE>;

export const FLIGHT_REPLICA: ReplicaKind<FlightFields, Replica<{ mesh: Object3D }>> = {
  flies: true,
  explodes: true,
  create({ world }, { fields: { flight } }) {
    const mesh = world.presentation.projectile(flight.kind === 'smoke' ? 'grenade' : flight.kind);
    mesh.visible = false;
    world.scene.add(mesh);
    return { entity: { mesh } };
  },
  blend(_host, { entity: { mesh } }, a, b, t) {
    mesh.visible = true;
    blendPose(mesh, a.flight, b?.flight, t);
  },
  remove: (_host, { entity }) => entity.mesh.removeFromParent(),
};

export const SMOKE_REPLICA: ReplicaKind<StateOf<typeof SMOKE_STATE>, Replica<SmokeCloud & { pos: V }>> = {
  create({ world: { smoke } }) {
    const entity = { pos: new V(), radius: 8, duration: 25, grow: 0, fade: 0, age: 0, size: 0, density: 0 };
    smoke.clouds = [...smoke.clouds, entity];
    return { entity };
  },
  blend(_host, { entity }, { volume }) {
    if (!volume) return;
    const { position, radius, size, density, age, duration } = volume;
    saneVector(position, entity.pos);
    Object.assign(entity, { radius, size, density, age, duration });
  },
  remove: ({ world }, { entity }) => world.smoke.remove(entity),
};
