// Removes root motion from clips: the simulation moves a character, and a clip only decides how it looks.
import { type CharacterDefinition, isGenericHumanoid } from '#content/characters/characterModels.ts';
import { V } from '#core/vector.ts';
import {
  type AnimationClip,
  AnimationMixer,
  type KeyframeTrack,
  type Object3D,
  Quaternion,
} from '#scene/three.ts';
import { characterBones } from '../library/characterBones.ts';

type RigDefinition = Pick<CharacterDefinition, 'rig' | 'bones' | 'pitch' | 'yaw' | 'roll' | 'animations'>;
/** For each track that can carry root motion, the world's up direction in that track's space. */
type RootTracks = ReadonlyMap<string, V>;

const UP = new V(0, 1, 0);
const STOCK_ROOT_TRACKS: RootTracks = new Map([
  ['Body.position', UP],
  ['Bone.position', UP],
]);

/** Prepared copies by source clip and rig signature. */
const prepared = new WeakMap<AnimationClip, Map<string, AnimationClip>>();

/** Returns a shared copy of the clip that keeps vertical motion but does not travel. */
export function inPlaceClip(clip: AnimationClip, definition: RigDefinition, scene?: Object3D): AnimationClip {
  const { bones = {}, pitch = 0, yaw = 0, roll = 0, animations } = definition;
  const rig = isGenericHumanoid(definition) ? scene : undefined;
  const isGait = clip.name === animations?.walk || clip.name === animations?.run;
  const signature = rig ? JSON.stringify([bones, pitch, yaw, roll, isGait]) : 'supplied';
  const copies = prepared.get(clip) ?? new Map<string, AnimationClip>();
  prepared.set(clip, copies);
  const known = copies.get(signature);
  if (known) return known;

  const copy = clip.clone();
  const { roots, hips } = rig ? rootTracks(clip, definition, rig) : { roots: STOCK_ROOT_TRACKS };
  for (const track of copy.tracks) {
    const up = roots.get(track.name);
    if (up) removeTravel(track, up);
    else if (isGait && track.name === hips?.track) removeDrift(track, hips.up);
  }
  copies.set(signature, copy);
  return copy;
}

/** Root motion can sit in the pelvis or in any node above it, and those nodes need not be Y-up. */
function rootTracks(
  clip: AnimationClip,
  definition: RigDefinition,
  scene: Object3D,
): { roots: RootTracks; hips?: { track: string; up: V } } {
  const mixer = new AnimationMixer(scene);
  mixer.clipAction(clip).play();
  mixer.update(0);
  const { Hips } = characterBones(scene, definition);
  const roots = new Map<string, V>();
  Hips?.traverseAncestors(({ name, parent }) => {
    if (name && parent) roots.set(`${name}.position`, upIn(parent));
  });
  const hips = Hips?.parent ? { track: `${Hips.name}.position`, up: upIn(Hips.parent) } : undefined;
  mixer.stopAllAction().uncacheRoot(scene);
  scene.updateWorldMatrix(true, true);
  return { roots, hips };
}

const upIn = (node: Object3D): V =>
  UP.clone().applyQuaternion(node.getWorldQuaternion(new Quaternion()).invert()).normalize();

/** A cubic spline stores in-tangent, value and out-tangent for each keyframe. */
const valueOffsetOf = (track: KeyframeTrack): number => (track.getValueSize() === 9 ? 3 : 0);

/** Subtracts the mean horizontal velocity, so that a cycle ends where it began but keeps its sway. */
function removeDrift(track: KeyframeTrack, up: V): void {
  const { values, times } = track;
  const [stride, valueOffset] = [track.getValueSize(), valueOffsetOf(track)];
  const [first = 0, last = 0] = [times[0], times.at(-1)];
  if (last <= first) return;
  const point = new V().fromArray(values, valueOffset);
  const velocity = new V().fromArray(values, values.length - stride + valueOffset).sub(point);
  velocity.projectOnPlane(up).divideScalar(last - first);
  for (let at = 0; at < values.length; at += 3) {
    const elapsed = (times[Math.floor(at / stride)] ?? first) - first;
    point.fromArray(values, at).addScaledVector(velocity, at % stride === valueOffset ? -elapsed : -1);
    point.toArray(values, at);
  }
}

function removeTravel(track: KeyframeTrack, up: V): void {
  const { values } = track;
  const stride = track.getValueSize();
  const valueOffset = valueOffsetOf(track);
  const start = new V().fromArray(values, valueOffset);
  const point = new V();
  for (let at = 0; at < values.length; at += 3) {
    point.fromArray(values, at);
    if (at % stride === valueOffset) point.sub(start).projectOnVector(up).add(start);
    else point.projectOnVector(up);
    point.toArray(values, at);
  }
}
