import { PHYSICS } from '#content/stock/physics.ts';
import { V } from '#core/vector.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import type { HasRandom } from '../../world.ts';
import { weaponOf } from '../causeOfDeath.ts';
import type { OrdnanceDefinition, OrdnanceLaunch } from '../combatWorld.ts';
import { type FlightRecord, FlightSystem } from '../projectiles/flightSystem.ts';
import type { FlightWorld } from '../projectiles/flightWorld.ts';
import { sweep } from '../projectiles/sweep.ts';

export interface OrdnanceRecord extends FlightRecord {
  /** The position of its node. */
  readonly pos: V;
  readonly def: OrdnanceDefinition;
  readonly owner: CharacterState | undefined;
  readonly vehicle: object | undefined;
  readonly look: string;
  /** The name of what fired it. */
  readonly weapon: string | undefined;
}

export const MAX_FLIGHT_SECONDS = 12;
/** The chance per step that a rocket leaves a puff. */
const TRAIL_CHANCE = 0.7;
const TRAIL_SMOKE = { size: 1.6, gravity: -0.5, life: 0.8 };
const NOSE = new V(0, 0, 1);

const heading = new V();

/** Shells, rockets and bombs: each falls under its own gravity and explodes at its first impact. */
export class Ordnance extends FlightSystem<OrdnanceRecord, FlightWorld & HasRandom> {
  fire({ pos, vel, def, owner, vehicle, look = 'shell' }: OrdnanceLaunch): OrdnanceRecord {
    const mesh = this.world.presentation.projectile(look);
    const record = {
      mesh,
      pos: mesh.position,
      vel: vel.clone(),
      def,
      owner,
      vehicle,
      look,
      weapon: owner && weaponOf(owner),
      life: 0,
      removed: false,
    };
    faceVelocity(record);
    return this.add('ordnance', record, pos, [vehicle, owner]);
  }

  protected step(record: OrdnanceRecord, dt: number): boolean {
    const { world } = this;
    const { pos, vel, def, owner } = record;
    vel.y -= (def.gravity ?? PHYSICS.ordnanceGravity) * dt;
    const impact = sweep(world, pos, vel, dt, { owner, craft: record.vehicle });
    faceVelocity(record);
    if (record.look === 'rocket' && world.random() < TRAIL_CHANCE) {
      world.effects.burst(pos.clone(), 'smoke', 1, 0.2, 0.3, TRAIL_SMOKE);
    }
    if (!impact) return record.life > MAX_FLIGHT_SECONDS;

    const { direct, splash } = def;
    const { vehicle, boat } = impact;
    const { weapon } = record;
    if (direct) {
      vehicle?.damage(direct, 'explosion', owner, weapon);
      boat?.damage(direct, pos);
    }
    if (splash)
      world.explode(pos, {
        damage: splash.damage,
        radius: splash.radius,
        owner,
        skipVehicle: vehicle,
        weapon,
      });
    return true;
  }
}

function faceVelocity({ mesh, vel }: OrdnanceRecord): void {
  if (vel.lengthSq() > 0) mesh.quaternion.setFromUnitVectors(NOSE, heading.copy(vel).normalize());
}
