import { PHYSICS } from '#content/stock/physics.ts';
import { takeDamage } from '../takeDamage.ts';
import type { FlightWorld } from './flightWorld.ts';
import type { ProjectileRecord } from './projectileRecord.ts';
import { sweep } from './sweep.ts';

/** Seconds. */
const IGNORE_OWN_BOAT_FOR = 0.3;
const MAX_FLIGHT_SECONDS = 8;
const HULL_DAMAGE = 7;
const RAGDOLL_IMPULSE = 3;
/** Radians per second. */
const TUMBLE = { x: 9, z: 6 };

/** Flies a rock until its first impact. Returns whether it is finished. */
export function stepRock(world: FlightWorld, rock: ProjectileRecord, dt: number): boolean {
  const { mesh, vel, owner, life } = rock;
  vel.y -= PHYSICS.rockGravity * dt;
  mesh.rotation.x += TUMBLE.x * dt;
  mesh.rotation.z += TUMBLE.z * dt;
  const craft = life < IGNORE_OWN_BOAT_FOR ? rock.ownerBoat : undefined;
  const impact = sweep(world, mesh.position, vel, dt, { owner, craft });
  if (!impact) return life > MAX_FLIGHT_SECONDS;

  const { character, boat, vehicle, surface = vehicle && 'metal' } = impact;
  const point = mesh.position;
  if (character) {
    takeDamage(character, rock.damage, point, owner, vel.normalize(), RAGDOLL_IMPULSE, {
      kind: 'thrown',
      weapon: rock.def?.name,
    });
  } else if (boat) boat.damage(HULL_DAMAGE, point);
  else if (surface) world.effects.burst(point, surface, 8, 2.5, 3);
  else world.effects.burst(point, 'splash', 10, 1.6, 4);
  return true;
}
