import { GROUPS } from '../../physics/collisionGroups.ts';
import { bounceGrenade, IGNORE_THROWER_SECONDS } from './grenadeBounce.ts';
import type { ProjectileRecord, ProjectileWorld } from './projectileRecord.ts';
import { isUnderwater } from './sweep.ts';

/** Moves a grenade and burns its fuse. Returns whether it has gone off. */
export function stepGrenade(world: ProjectileWorld, grenade: ProjectileRecord, dt: number): boolean {
  const { body, mesh, vel } = grenade;
  if (body) {
    body.translation(mesh.position);
    body.rotation(mesh.quaternion);
    body.linvel(vel);
    updateCollisionGroups(grenade);
  } else {
    bounceGrenade(world, grenade, dt);
  }
  grenade.fuse -= dt;
  if (grenade.fuse > 0) return false;
  detonate(world, grenade);
  return true;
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
  if (def?.smoke) {
    const cloud = world.smoke.add(mesh.position, def.smoke);
    world.mode?._runtime?.inherit(grenade, cloud, () => world.smoke.remove(cloud));
  } else if (def?.splash) {
    if (isUnderwater(world, mesh.position)) world.effects.burst(mesh.position, 'splash', 26, 5, 8);
    const { damage, radius } = def.splash;
    world.explode(mesh.position, { damage, radius, owner, weapon: def.name });
  }
}
