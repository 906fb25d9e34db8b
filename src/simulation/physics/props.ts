// Dynamic props such as crates and barrels, rendered as one instanced mesh per type.
import { PHYSICS } from '#content/stock/physics.ts';
import { PROPS, type PropDefinition } from '#content/stock/props.ts';
import type { CleanUp } from '#core/disposal.ts';
import { V } from '#core/vector.ts';
import { Matrix4, Quaternion } from '#scene/three.ts';
import { pushingDamage } from '../endlessDamage.ts';
import { GROUPS } from './collisionGroups.ts';
import { pruneJoints } from './constructionJoints.ts';
import type { RigidBody } from './engine.ts';
import { extrapolate } from './extrapolate.ts';
import type { PhysicsState, PropRecord } from './physicsState.ts';
import type { PropMesh } from './physicsWorld.ts';
import { halfHeight, propShape } from './propShape.ts';
import { pushBody } from './pushes.ts';
import { aboutY } from './yawRotation.ts';

/** Metres above the ground at which a new prop spawns. */
const SPAWN_HEIGHT = 0.02;

class Prop implements PropRecord {
  readonly type: string;
  readonly def: PropDefinition;
  readonly body: RigidBody;
  readonly physics: PhysicsState;
  index: number;
  readonly matrix = new Matrix4();
  removed = false;
  unindex?: CleanUp | undefined;

  constructor(physics: PhysicsState, type: string, def: PropDefinition, body: RigidBody, index: number) {
    this.physics = physics;
    this.type = type;
    this.def = def;
    this.body = body;
    this.index = index;
  }

  hit(point: V, dir: V, damage: number): void {
    pushBody(this.body, dir, pushingDamage(damage) * PHYSICS.bulletPush, point);
  }
}

/** Adds a prop standing on a ground point. */
export function addProp(physics: PhysicsState, type: string, pos: V, yaw: number): PropRecord {
  const { R, rw, props, world } = physics;
  const def = PROPS[type];
  if (!def) throw new Error(`Unknown prop: ${type}`);
  const mesh = propMesh(physics, type);
  if (mesh.count >= PHYSICS.maxPropsPerType) throw new Error(`Prop limit reached for ${type}`);
  const shape = propShape(R, def)
    .setMass(def.mass)
    .setFriction(def.friction ?? 0.7)
    .setRestitution(def.bounce ?? 0.1)
    .setCollisionGroups(GROUPS.prop);

  const body = rw.createRigidBody(
    R.RigidBodyDesc.dynamic()
      .setTranslation(pos.x, pos.y + halfHeight(def) + SPAWN_HEIGHT, pos.z)
      .setRotation(aboutY(yaw))
      .setLinearDamping(0.1)
      .setAngularDamping(0.3)
      .setCcdEnabled(true),
  );
  rw.createCollider(shape, body);
  const prop = new Prop(physics, type, def, body, mesh.count++);
  body.userData = prop;
  props.push(prop);
  world.replication.track('prop', prop);
  drawProp(physics, prop);
  return prop;
}

/** The mesh of a prop type, created on first use. */
export function propMesh({ meshes, world }: PhysicsState, type: string): PropMesh {
  let mesh = meshes.get(type);
  if (!mesh) {
    const def = PROPS[type];
    mesh = (def && world.presentation.propMesh?.(type, def, PHYSICS.maxPropsPerType)) ?? { count: 0 };
    meshes.set(type, mesh);
  }
  return mesh;
}

const position = new V();
const rotation = new Quaternion();
const ONE = new V(1, 1, 1);

/** Writes the body's transform to the prop's matrices. Returns its y position. */
export function drawProp({ meshes, acc }: PhysicsState, { type, index, body, matrix }: PropRecord): number {
  body.translation(position);
  body.rotation(rotation);
  extrapolate(body, acc, position, rotation);
  matrix.compose(position, rotation, ONE);
  const slots = meshes.get(type)?.instanceMatrix;
  if (slots) matrix.toArray(slots.array, index * 16);
  return position.y;
}

/** Swap-remove: the type's last prop takes the freed instance index, keeping the instances contiguous. */
export function removeProp(physics: PhysicsState, prop: PropRecord): void {
  const { props, meshes, rw } = physics;
  const place = props.indexOf(prop);
  const mesh = meshes.get(prop.type);
  if (place < 0 || !mesh) return;
  mesh.count--;
  const last = props.find(({ type, index }) => type === prop.type && index === mesh.count);
  if (last && last !== prop) {
    last.index = prop.index;
    drawProp(physics, last);
  }
  prop.removed = true;
  prop.unindex?.();
  props.splice(place, 1);
  rw.removeRigidBody(prop.body);
  pruneJoints(physics);
}

export function clearProps({ props, meshes, rw }: PhysicsState): void {
  for (const prop of props) {
    prop.removed = true;
    prop.unindex?.();
    rw.removeRigidBody(prop.body);
  }
  props.length = 0;
  for (const mesh of meshes.values()) mesh.count = 0;
}
