// Rigid bodies of dropped items and grenades.
import { V } from '#core/vector.ts';
import { collisionGroup, G, GROUPS } from './collisionGroups.ts';
import type { RigidBody } from './engine.ts';
import { extrapolate } from './extrapolate.ts';
import type { PhysicsState } from './physicsState.ts';
import type { Pile } from './physicsWorld.ts';
import { isUnderGround } from './underGround.ts';

/** Radians per second about each axis. */
const MAX_SPIN = 2;
/** Metres by which a pile is rendered below its body's centre, so that it rests on the ground. */
const PILE_VISUAL_OFFSET = 0.06;
/** Of a pile's body, in metres. */
const PILE_HALF_EXTENTS = [0.22, 0.08, 0.22] as const;
/** Metres from a fallen pile's rendered origin down to the ground. */
export const PILE_GROUND_DEPTH = PILE_HALF_EXTENTS[1] - PILE_VISUAL_OFFSET;
/** Metres below the ground from which a pile is put back: what is built where it lies may press it through. */
const MAX_PILE_DEPTH = 0.3;
/** Of a pile that was put back: what pressed it through the ground may still be there, and would do so again. */
const RETURNED_PILE = collisionGroup(G.PILE, G.STATIC);
const STILL = { x: 0, y: 0, z: 0 };
/** Metres kept between a pile that is dropped and what is in its way. */
const PILE_CLEARANCE = 0.05;
/** In metres. */
export const GRENADE_RADIUS = 0.07;
/** Per second. */
export const GRENADE_AIR_DRAG = 0.05;
/** Bodies that fall below this height are removed. */
export const KILL_HEIGHT = -60;

export function addPile({ R, rw, piles, world }: PhysicsState, pile: Pile, vel: V): void {
  const { x, y, z } = pile.local;
  const spin = () => (world.random() * 2 - 1) * MAX_SPIN;
  const body = rw.createRigidBody(
    R.RigidBodyDesc.dynamic()
      .setTranslation(x, y, z)
      .setLinvel(vel.x, vel.y, vel.z)
      .setAngvel({ x: spin(), y: spin(), z: spin() })
      .setLinearDamping(0.2)
      .setAngularDamping(0.5)
      .setCcdEnabled(true),
  );
  const shape = R.ColliderDesc.cuboid(...PILE_HALF_EXTENTS)
    .setMass(3)
    .setFriction(0.9)
    .setFrictionCombineRule(R.CoefficientCombineRule.Max)
    .setCollisionGroups(GROUPS.pile);
  rw.createCollider(shape, body);
  piles.set(pile, body);
  pile.body = body;
  pile.model.position.y = 0;
}

/** The part of the way between two points, from 0 to 1, that a pile can move before something stops it. */
export function clearWayForPile({ R, rw }: PhysicsState, from: V, to: V): number {
  const way = new V().subVectors(to, from);
  const shape = new R.Cuboid(...PILE_HALF_EXTENTS);
  const identity = { x: 0, y: 0, z: 0, w: 1 };
  const hit = rw.castShape(from, identity, way, shape, PILE_CLEARANCE, 1, true, undefined, GROUPS.pile);
  return hit?.time_of_impact ?? 1;
}

/** Copies the body's transform to the pile. */
export function followPile({ R, rw, world, acc }: PhysicsState, pile: Pile, body: RigidBody): void {
  const { local, group } = pile;
  body.translation(local);
  const ground = world.map.heightAt(local.x, local.z);
  if (local.y < ground - MAX_PILE_DEPTH && isUnderGround({ R, rw }, local)) {
    body.setTranslation(local.setY(ground + PILE_HALF_EXTENTS[1]), true);
    body.setLinvel(STILL, true);
    body.setAngvel(STILL, true);
    body.collider(0).setCollisionGroups(RETURNED_PILE);
  }
  group.position.copy(local);
  body.rotation(group.quaternion);
  extrapolate(body, acc, group.position, group.quaternion);
  group.position.y -= PILE_VISUAL_OFFSET;
  if (local.y < KILL_HEIGHT) world.pickups.take(pile);
}

export function addGrenade(
  { R, rw, grenades }: PhysicsState,
  rec: object,
  pos: V,
  vel: V,
  def: { readonly bounce?: number },
): RigidBody {
  const body = rw.createRigidBody(
    R.RigidBodyDesc.dynamic()
      .setTranslation(pos.x, pos.y, pos.z)
      .setLinvel(vel.x, vel.y, vel.z)
      .setLinearDamping(GRENADE_AIR_DRAG)
      .setAngularDamping(1)
      .setCcdEnabled(true),
  );
  const shape = R.ColliderDesc.ball(GRENADE_RADIUS)
    .setMass(0.4)
    .setRestitution(def.bounce ?? 0.35)
    .setFriction(0.8)
    .setCollisionGroups(GROUPS.grenade);
  rw.createCollider(shape, body);
  grenades.set(rec, body);
  return body;
}
