// The replicas of world objects, doors, pickups and props.
import { MAX_OPEN_ANGLE } from '#content/definitions/objects/doors.ts';
import { isPlacement } from '#content/documents/objectCheck.ts';
import { PROPS } from '#content/stock/props.ts';
import { isVector3Tuple } from '#core/checks.ts';
import { clamp, nearestQuarterTurn } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { itemFromState } from '#game/replication/itemState.ts';
import type { DOOR_STATE, OBJECT_STATE, PICKUP_STATE, PROP_STATE } from '#game/replication/objectStates.ts';
import { applyObjectTint } from '#scene/objectTint.ts';
import { releaseGeometries, releaseVisual } from '#scene/releaseVisual.ts';
import { Euler, type Object3D, Quaternion } from '#scene/three.ts';
import type { StateOf } from '#session/replication/stateType.ts';
import type { DoorDefinition, DoorRecord } from '#simulation/doors/doorRecord.ts';
import { cashItem } from '#simulation/inventory/pickups/bundle.ts';
import { replaceVisual } from '#simulation/objects/lifecycle/visual.ts';
import { propSolids } from '#simulation/objects/physics/frozenProps.ts';
import { insertSolids, removeSolids, solidsOf } from '#simulation/objects/physics/solidEntry.ts';
import type { ObjectRecord, ObjectSnapshot, ObjectVisual } from '#simulation/objects/state/objectRecord.ts';
import { withAttachments } from './characterChanges.ts';
import { blendNumber, blendPose, blendVector, type ReplicatedPose } from './interpolation.ts';
import type { PropHandle } from './propMeshes.ts';
import type { Replica, ReplicaKind, ReplicaWorld } from './replicaKind.ts';

export interface ObjectReplica extends Replica<{ objectState: ObjectSnapshot; node?: ObjectVisual }> {
  /** What the visual was built from. */
  objectVisual?: string;
  ownsAsset?: boolean;
  indexed?: ObjectRecord['indexed'];
}

const later = new Quaternion();
const laterAngles = new Euler();

export const OBJECT_REPLICA: ReplicaKind<StateOf<typeof OBJECT_STATE>, ObjectReplica> = {
  isMovable: true,
  explodes: true,
  create: (_host, { fields: { state } }) => state && { entity: { objectState: state } },

  apply({ world }, replica, { state }) {
    if (!state) return;
    const node = visualFor(world, replica, state);
    replica.entity.objectState = state;
    node.position.fromArray(state.position);
    node.rotation.fromArray([...state.rotation]);
    node.scale.fromArray(state.renderScale ?? [1, 1, 1]);
    applyObjectTint(node, state.renderTint ?? null);
    if (node.objectLight) node.objectLight.visible = state.on;
    block(world, replica, state);
  },

  blend(_host, { entity: { node } }, { state }, b, t) {
    // Without a later state it stands where it was last placed, as most objects do.
    if (!node || !state || !b?.state) return;
    blendVector(node.position, state.position, b.state.position, t);
    node.rotation.fromArray([...state.rotation]);
    node.quaternion.slerp(later.setFromEuler(laterAngles.fromArray([...b.state.rotation])), t);
  },

  remove({ world }, replica) {
    block(world, replica);
    removeVisual(replica);
  },
};

/** In metres, far beyond any object's size. */
const MAX_SIZE = 100;

/**
 * Puts a fixed object in the way of the player and of rays, and tells the tool gun of it, as on the server. Without a
 * state, takes it out again.
 */
export function block(
  { map, objects }: Pick<ReplicaWorld, 'map' | 'objects'>,
  replica: ObjectReplica,
  state?: ObjectSnapshot,
): void {
  const { indexed, entity } = replica;
  replica.indexed = undefined;
  if (indexed) removeSolids(map, indexed);
  objects.replicas.delete(entity.objectState.id);
  if (!state || !isPlacement(state.position) || !isVector3Tuple(state.definition.size, 0, MAX_SIZE)) return;
  const isFixed = state.frozen && !state.door && state.definition.physics.mode !== 'none';
  objects.replicas.set(state.id, state);
  const fixed = isFixed && solidsOf(state);
  if (!fixed) return;
  insertSolids(map, fixed);
  replica.indexed = fixed;
}

/** Keeps the visual until the door, the model or the asset changes. */
function visualFor(world: ReplicaWorld, replica: ObjectReplica, state: ObjectSnapshot): ObjectVisual {
  const { door, definition } = state;
  const { entity } = replica;
  const key = JSON.stringify([door, definition.model, definition.asset]);
  if (entity.node && key === replica.objectVisual) return entity.node;
  const { presentation, objectModels, scene } = world;
  const node: ObjectVisual = presentation.object?.(state, objectModels) ?? presentation.node();
  if (entity.node) replaceVisual(entity.node, node, { textures: Boolean(replica.ownsAsset) });
  scene.add(node);
  entity.node = node;
  Object.assign(replica, { objectVisual: key, ownsAsset: Boolean(definition.asset) });
  return node;
}

function removeVisual({ entity: { node }, ownsAsset }: ObjectReplica): void {
  if (node) releaseVisual(node.removeFromParent(), { textures: ownsAsset });
}

/** Undoes the wire's rounding where a door is only valid with the exact number. */
function exactDoor(definition: DoorDefinition): DoorDefinition {
  const { assetYaw, properties } = definition;
  const openAngle = Number(properties?.openAngle);
  return {
    ...definition,
    ...(assetYaw !== undefined && { assetYaw: nearestQuarterTurn(assetYaw) }),
    properties: { ...properties, openAngle: clamp(openAngle, -MAX_OPEN_ANGLE, MAX_OPEN_ANGLE) },
  };
}

export const DOOR_REPLICA: ReplicaKind<StateOf<typeof DOOR_STATE>, Replica<DoorRecord>> = {
  create: ({ world }, { fields }) => ({
    entity: world.doors.create(exactDoor(fields.definition), { remote: true }),
  }),

  apply({ world: { doors } }, { entity: door }, { definition, condition }, changed) {
    if (changed.has('definition')) doors.transform(door.id, definition.position, definition.yaw);
    if (!condition) return;
    const { target, locked, blocked } = condition;
    Object.assign(door, { target, locked, blocked });
  },

  blend({ world }, { entity: door }, { condition }, b, t) {
    if (!condition) return;
    const fraction = blendNumber(condition.fraction, b?.condition?.fraction, t);
    const { swingAngle } = b?.condition ?? condition;
    if (
      !Number.isFinite(fraction + swingAngle) ||
      (fraction === door.fraction && swingAngle === door.swingAngle)
    )
      return;
    Object.assign(door, { fraction, swingAngle });
    world.doors.pose(door);
  },

  remove({ world: { doors } }, { entity: { id } }) {
    if (doors.byId.has(id)) doors.remove(id);
  },
};

type PickupReplica = Replica<{ group: Object3D; model: Object3D; ring: boolean; seed: number }>;

export const PICKUP_REPLICA: ReplicaKind<StateOf<typeof PICKUP_STATE>, PickupReplica> = {
  isMovable: true,
  create({ world }) {
    const group = world.presentation.node();
    world.scene.add(group);
    return { entity: { group, model: group, ring: false, seed: Math.random() * 6 } };
  },

  /** A pile shows its top item, which changes as it is looted. */
  apply({ world }, { entity }, { appearance = {} }, changed) {
    if (!changed.has('appearance')) return;
    const { item: id, cash, ring = false, color, attachments } = appearance;
    const item = typeof cash === 'number' ? cashItem(cash) : itemFromState({ id: id ?? '', color });
    releaseGeometries(entity.group);
    entity.group.clear();
    if (!item) return;
    const visual = world.presentation.pickup(withAttachments(item, attachments), ring);
    entity.group.add(visual);
    Object.assign(entity, { ring, model: visual.model ?? visual });
    // What has fallen lies where its body is, as in local play.
    if (!ring) entity.model.position.y = 0;
  },

  blend(_host, { entity: { group, ring } }, { transform }, b, t) {
    if (!ring) blendPose(group, transform, b?.transform, t);
    else if (transform) blendVector(group.position, transform.position, b?.transform?.position, t);
  },

  frame({ world }, { entity: { model, ring, seed } }) {
    if (!ring) return;
    const time = world.time + seed;
    model.rotation.y = time * 1.2;
    model.position.y = 0.55 + 0.06 * Math.sin(2 * time);
  },

  remove: (_host, { entity }) => releaseGeometries(entity.group.removeFromParent()),
};

const placement = { position: new V(), quaternion: new Quaternion() };

interface PropReplica extends Replica<PropHandle> {
  restingAt?: ReplicatedPose | undefined;
  indexed?: ObjectRecord['indexed'];
}

export const PROP_REPLICA: ReplicaKind<StateOf<typeof PROP_STATE>, PropReplica> = {
  isMovable: true,
  create({ propMeshes }, { fields }) {
    const entity = propMeshes.add(fields.identity.type);
    return entity && { entity };
  },

  apply({ world: { map } }, replica, { transform, frozen }) {
    if (replica.indexed) removeSolids(map, replica.indexed);
    replica.indexed = undefined;
    const def = PROPS[replica.entity.type];
    if (!frozen || !transform || !def) return;
    blendPose(placement, transform, undefined, 0);
    replica.indexed = propSolids(def, placement.position.toArray(), placement.quaternion);
    if (replica.indexed) insertSolids(map, replica.indexed);
  },

  blend({ propMeshes }, replica, { transform }, b, t) {
    // Most props never move, and their instance data needn't be uploaded again.
    if (!transform || (!b && replica.restingAt === transform)) return;
    replica.restingAt = b ? undefined : transform;
    blendPose(placement, transform, b?.transform, t);
    propMeshes.set(replica.entity, placement.position, placement.quaternion);
  },

  remove({ world: { map }, propMeshes }, { entity, indexed }) {
    if (indexed) removeSolids(map, indexed);
    propMeshes.remove(entity);
  },
};
