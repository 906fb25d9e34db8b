import { CHARACTER } from '#content/stock/character.ts';
import { V } from '#core/vector.ts';
import { GROUPS } from '../../physics/collisionGroups.ts';
import { GRENADE_AIR_DRAG, GRENADE_RADIUS } from '../../physics/droppedBodies.ts';
import { bounceGrenade, IGNORE_THROWER_SECONDS, ROLLING_DRAG_PER_SECOND, WATER } from './grenadeBounce.ts';
import type { ProjectileRecord, ProjectileWorld } from './projectileRecord.ts';
import { isUnderwater } from './sweep.ts';

/** Metres above the ground below which the middle of a grenade counts as rolling, also on a slope. */
const ROLLING_HEIGHT = 1.5 * GRENADE_RADIUS;

/** Moves a grenade and burns its fuse. Returns whether it has gone off. */
export function stepGrenade(world: ProjectileWorld, grenade: ProjectileRecord, dt: number): boolean {
  const { body, mesh, vel } = grenade;
  if (body) {
    body.translation(mesh.position);
    body.rotation(mesh.quaternion);
    body.linvel(vel);
    body.setLinearDamping(dragAt(world, mesh.position));
    body.setGravityScale(isUnderwater(world, mesh.position) ? WATER.gravity : 1, false);
    updateCollisionGroups(grenade);
  } else {
    bounceGrenade(world, grenade, dt);
  }
  grenade.fuse -= dt;
  if (grenade.fuse > 0) return false;
  detonate(world, grenade);
  return true;
}

/** A rigid body would roll on for 20 m. */
function dragAt(world: ProjectileWorld, position: V): number {
  if (isUnderwater(world, position)) return WATER.drag;
  const { x, y, z } = position;
  const floor = world.landingHeight(x, z, y - CHARACTER.stepUp, CHARACTER.stepUp);
  const isRolling = y - floor < ROLLING_HEIGHT;
  return isRolling ? ROLLING_DRAG_PER_SECOND : GRENADE_AIR_DRAG;
}

/** A rigid body passes through characters until it is clear of its thrower, whose capsule would deflect it. */
export function updateCollisionGroups({ body, mesh, owner, life }: ProjectileRecord): void {
  const isInsideThrower = life < IGNORE_THROWER_SECONDS && owner.hitTest(mesh.position);
  const groups = isInsideThrower ? GROUPS.releasedGrenade : GROUPS.grenade;
  const collider = body?.collider(0);
  if (collider?.collisionGroups() !== groups) collider?.setCollisionGroups(groups);
}

function detonate(world: ProjectileWorld, grenade: ProjectileRecord): void {
  const { def, owner, mesh } = grenade;
  // What goes off under water is seen on it.
  const { x, y, z } = mesh.position;
  const surface = new V(x, Math.max(y, world.waveHeight(x, z)), z);
  if (def?.smoke) {
    const cloud = world.smoke.add(surface, def.smoke);
    world.mode?._runtime?.inherit(grenade, cloud, () => world.smoke.remove(cloud));
  } else if (def?.splash) {
    if (isUnderwater(world, mesh.position)) world.effects.burst(surface, 'splash', 26, 5, 8);
    const { damage, radius } = def.splash;
    world.explode(mesh.position, { damage, radius, owner, weapon: def.name });
  }
}
