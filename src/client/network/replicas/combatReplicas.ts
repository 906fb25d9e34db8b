// The replicas of projectiles, ordnance and smoke.
import { V } from '#core/vector.ts';
import type { Object3D } from '#scene/three.ts';
import type { SmokeCloud } from '#simulation/smoke/smokeField.ts';
import { blendPlacement, blendVector, type Numbers, type Placement } from './interpolation.ts';
import type { Replica, ReplicaKind } from './replicaKind.ts';

interface FlightFields {
  readonly flight: Placement & { readonly kind: string };
}

export const FLIGHT_REPLICA: ReplicaKind<FlightFields, Replica<{ mesh: Object3D }>> = {
  flies: true,
  create({ world }, { fields: { flight } }) {
    const mesh = world.presentation.projectile(flight.kind === 'smoke' ? 'grenade' : flight.kind);
    mesh.visible = false;
    world.scene.add(mesh);
    return { entity: { mesh } };
  },
  blend(_host, { entity: { mesh } }, a, b, t) {
    mesh.visible = true;
    blendPlacement(mesh, a.flight, b?.flight, t);
  },
  remove: (_host, { entity }) => entity.mesh.removeFromParent(),
};

type Volume = Pick<SmokeCloud, 'radius' | 'size' | 'density' | 'age' | 'duration'> & {
  readonly position: Numbers;
};

export const SMOKE_REPLICA: ReplicaKind<{ readonly volume?: Volume }, Replica<SmokeCloud & { pos: V }>> = {
  create({ world: { smoke } }) {
    const entity = { pos: new V(), radius: 8, duration: 25, grow: 0, fade: 0, age: 0, size: 0, density: 0 };
    smoke.clouds = [...smoke.clouds, entity];
    return { entity };
  },
  blend(_host, { entity }, { volume }) {
    if (!volume) return;
    const { position, radius, size, density, age, duration } = volume;
    blendVector(entity.pos, position, undefined, 0);
    Object.assign(entity, { radius, size, density, age, duration });
  },
  remove: ({ world }, { entity }) => world.smoke.remove(entity),
};
