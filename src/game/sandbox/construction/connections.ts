// The two-click actions: weld, hinge, rope and wire.
import { takesPower } from '#content/definitions/objects/signals.ts';
import type { JointSettings, JointType } from '#content/documents/assembly.ts';
import { assert } from '#core/checks.ts';
import type { CleanUp } from '#core/disposal.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import type { World } from '#game/world/world.ts';
import { createJoint, MAX_JOINTS } from '#simulation/objects/physics/joints.ts';
import { linkObjects } from '#simulation/objects/signals/links.ts';
import type { ObjectRecord } from '#simulation/objects/state/objectRecord.ts';
import type { RigidBody } from '#simulation/physics/engine.ts';
import { joinedBodies } from '#simulation/physics/joinedBodies.ts';
import { removeJoint } from '#simulation/physics/jointHubs.ts';
import type { ConstructionJoint } from '#simulation/physics/physicsState.ts';
import { AXES } from './constructionSettings.ts';
import type { ConstructionState } from './constructionState.ts';
import { type Edit, editEntry } from './history.ts';
import { isEditable, refusalOf } from './permission.ts';
import { type ConstructionTarget, isAlwaysFixed, type PickedTarget, poseOf, targetOf } from './target.ts';
import { followsPower, receiverRefusal, wireInput, wireRefusal } from './wiring.ts';

/** Fixed things of at most this size, such as switches and wall lamps, go along with what they are welded to. */
const MAX_DEVICE_METRES = 0.6;
/** The physical joints that one participant may have at a time. */
export const PARTICIPANT_JOINT_LIMIT = 96;

type Connection = Pick<Edit, 'exists' | 'revert'>;
type Device = ConstructionTarget & { readonly object: ObjectRecord };

/** The first click selects an endpoint, and the second connects it. */
export function useConnection(
  state: ConstructionState,
  type: JointType | 'wire',
  second: PickedTarget,
): void {
  const { tool, first } = state;
  if (!first) {
    const problem = type === 'wire' ? wireRefusal(undefined, second) : '';
    assert(!problem, problem);
    state.first = second;
    tool.say(`Selected ${second.label}. Click the second object; right click cancels.`);
    return;
  }
  if (!isEditable(tool, first, type) || tool.isHeld(second.body)) {
    state.first = undefined;
    throw new Error('First object is unavailable, out of reach, or being held');
  }
  assert((first.object ?? first.prop) !== (second.object ?? second.prop), 'Choose a different second object');
  const connection = type === 'wire' ? wire(state, first, second) : join(state, type, first, second);
  state.first = undefined;
  state.remember(
    editEntry({
      ...connection,
      refusal: () => refusalOf(tool, first, type) || refusalOf(tool, second, type),
    }),
  );
  tool.say('Connected. Undo removes this connection.');
}

const isLamp = ({ definition }: ObjectRecord): boolean => definition.components.light !== undefined;

function wire(
  { world: { objects }, input: preferred }: ConstructionState,
  { object: first }: ConstructionTarget,
  { object: second }: ConstructionTarget,
): Connection {
  assert(first && second, 'Wiring needs a workshop switch/trigger and a workshop light/switch/door');
  // A lamp may have a switch of its own, but another one is meant to switch the lamp, whichever was clicked first.
  const isReversed = isLamp(first) && !isLamp(second) && !!second.definition.components.switch;
  const [from, to] = isReversed ? [second, first] : [first, second];
  const ends = [from.definition, to.definition] as const;
  const input = wireInput(...ends, preferred);
  assert(input, receiverRefusal(...ends));
  const id = linkObjects(objects, from, to, input, followsPower(...ends, preferred));
  const wasOn = to.on;
  const power = (on: boolean): void => {
    if (input === 'power' && takesPower(to.definition)) objects.signal(to.handle, 'power', on);
  };
  // Otherwise the first use of a switch that is off would seem to do nothing to a lamp that is on.
  power(from.on);
  return {
    exists: () => objects.links.has(id),
    revert() {
      objects.disconnect(id);
      // A lamp without a switch of its own would stay dark.
      power(wasOn);
    },
  };
}

function join(
  state: ConstructionState,
  type: JointType,
  first: ConstructionTarget,
  second: PickedTarget,
): Connection {
  const { world, axis, length } = state;
  assert(first.body && second.body, 'Both objects need physical bodies');
  assert(
    state.jointCount() < PARTICIPANT_JOINT_LIMIT,
    `You have reached your connection limit (${PARTICIPANT_JOINT_LIMIT}); undo or remove some first`,
  );
  const isRope = type === 'rope';
  const from = isRope ? knotOn(first.body) : second.point;
  const to = isRope ? knotOn(second.body) : second.point;
  const distance = from.distanceTo(to);
  assert(
    !isRope || length >= distance || !areHeldApart(world, first.body, second.body),
    `The rope is too short: welds hold these ${distance.toFixed(1)} m apart`,
  );
  const settings: JointSettings = {
    type,
    length,
    axis: AXES[axis],
    anchorA: toLocal(first.body, from),
    anchorB: toLocal(second.body, to),
  };
  let connection: Connection;
  if (first.object && second.object) {
    const { objects } = world;
    const id = objects.joint(first.object.handle, second.object.handle, settings);
    connection = { exists: () => objects.joints.has(id), revert: () => objects.removeJoint(id) };
  } else {
    connection = joinBodies(world, first.body, second.body, settings);
  }
  const { exists, revert } = connection;
  state.joints.add(exists);
  const remount =
    type === 'weld' ? (unmount(world, first, second) ?? unmount(world, second, first)) : undefined;
  return {
    exists,
    revert() {
      revert();
      remount?.();
    },
  };
}

const isDevice = (target: ConstructionTarget | undefined): target is Device =>
  !!target &&
  isAlwaysFixed(target) &&
  Math.max(...(target.object?.definition.size ?? [])) <= MAX_DEVICE_METRES;

/**
 * Makes a switch loose that is welded to a cart, which it would hold in place, and the lamps that are welded to the
 * switch. Returns what makes them fixed again.
 */
function unmount(world: World, target: ConstructionTarget, other: ConstructionTarget): CleanUp | undefined {
  const { objects, physics } = world;
  if (!physics || !target.body || !isDevice(target) || isAlwaysFixed(other) || other.object?.door)
    return undefined;
  const partOf = ({ userData }: RigidBody) => targetOf(world, userData);
  const parts = joinedBodies(physics, target.body, 'welds', (part) => isDevice(partOf(part)));
  const devices = parts.map(partOf).filter(isDevice);
  const setLoose = (isLoose: boolean): void => {
    for (const { object } of devices) {
      if (object.removed) continue;
      object.released = isLoose;
      objects.freeze(object.handle, !isLoose);
    }
  };
  setLoose(true);
  return () => setLoose(false);
}

/** Whether welds keep the bodies where they are to each other. A rope that pulled at them would fling the machine away. */
function areHeldApart({ physics }: World, first: RigidBody, second: RigidBody): boolean {
  if (!physics) return false;
  // Also through frozen parts: many machines are built frozen, and would be flung once they are unfrozen.
  const partsWith = (body: RigidBody) => joinedBodies(physics, body, 'welds', () => true);
  const [parts, others] = [partsWith(first), partsWith(second)];
  const isFrozen = (part: RigidBody): boolean => !part.isDynamic();
  if (parts.includes(second)) return true;
  return !(isFrozen(first) && isFrozen(second)) && parts.some(isFrozen) && others.some(isFrozen);
}

/** Where a rope is tied: the middle of a body, or what is nearest to it in one that is open there, such as a window. */
function knotOn(body: RigidBody): V {
  const middle = new V().copy(body.translation());
  return Array.from({ length: body.numColliders() }, (_, n) => body.collider(n).projectPoint(middle, true))
    .map((nearest) => new V().copy(nearest?.point ?? middle))
    .reduce((a, b) => (b.distanceTo(middle) < a.distanceTo(middle) ? b : a));
}

function toLocal(body: RigidBody, point: V): Vector3Tuple {
  const { position, rotation } = poseOf({ body });
  return point.clone().sub(position).applyQuaternion(rotation.invert()).toArray();
}

/** The object system only joins objects: a joint with a prop is kept by the physics. */
function joinBodies(world: World, first: RigidBody, second: RigidBody, settings: JointSettings): Connection {
  const { physics, objects } = world;
  assert(physics, 'Physics is unavailable');
  const { constructionJoints } = physics;
  physics.pruneConstructionJoints();
  assert(constructionJoints.size + objects.joints.size < MAX_JOINTS, 'Construction joint limit reached');
  const joint: ConstructionJoint = createJoint(physics, first, second, settings);
  joint.constructionBodies = [first, second];
  if (settings.type === 'rope') {
    const [from, to] = [first, second].map(({ userData }) => targetOf(world, userData));
    joint.rope = { ...settings, from: from?.object ?? from?.prop, to: to?.object ?? to?.prop };
  }
  constructionJoints.add(joint);
  return {
    exists: () => constructionJoints.has(joint) && joint.isValid(),
    revert() {
      removeJoint(physics, joint);
      constructionJoints.delete(joint);
    },
  };
}
