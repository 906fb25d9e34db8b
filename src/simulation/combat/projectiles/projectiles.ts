import type { ThrowableDefinition } from '#content/stock/items/itemDefinition.ts';
import { PHYSICS } from '#content/stock/physics.ts';
import type { V } from '#core/vector.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import { FlightSystem } from './flightSystem.ts';
import { stepGrenade, updateCollisionGroups } from './grenade.ts';
import type { ProjectileRecord, ProjectileWorld } from './projectileRecord.ts';
import { stepRock } from './rock.ts';

/** Thrown items. One with a fuse bounces until it goes off; any other ends at its first impact. */
export class Projectiles extends FlightSystem<ProjectileRecord, ProjectileWorld> {
  /** Takes ownership of `vel`. */
  spawn(
    origin: V,
    vel: V,
    owner: CharacterState,
    damage: number,
    def?: ThrowableDefinition,
  ): ProjectileRecord {
    const { presentation, physics } = this.world;
    const fuse = def?.fuse ?? 0;
    const mesh = presentation.projectile(fuse ? 'grenade' : 'rock');
    const ownerBoat = owner.boat;
    const record: ProjectileRecord = {
      mesh,
      vel,
      owner,
      ownerBoat,
      damage,
      def,
      fuse,
      body: undefined,
      life: 0,
      removed: false,
    };
    if (def && this.#isRigidBody(def)) record.body = physics?.addGrenade(record, origin, vel, def);
    this.add('projectile', record, origin, [owner]);
    updateCollisionGroups(record);
    return record;
  }

  /** The gravity that a thrown item falls with, in m/s². */
  gravityOf(def: ThrowableDefinition): number {
    return this.#isRigidBody(def) ? PHYSICS.bodyGravity : PHYSICS.rockGravity;
  }

  override remove(record: ProjectileRecord): void {
    super.remove(record);
    if (record.body) this.world.physics?.removeGrenade(record);
    record.body = undefined;
  }

  protected step(record: ProjectileRecord, dt: number): boolean {
    return record.def?.fuse ? stepGrenade(this.world, record, dt) : stepRock(this.world, record, dt);
  }

  #isRigidBody({ fuse }: ThrowableDefinition): boolean {
    return !!fuse && this.world.physics?.ready === true;
  }
}
