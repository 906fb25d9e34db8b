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

type RigDefinition = Pick<CharacterDefinition, 'rig' | 'bones' | 'pitch' | 'yaw' | 'roll'>;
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
  const { bones = {}, pitch = 0, yaw = 0, roll = 0 } = definition;
  const rig = isGenericHumanoid(definition) ? scene : undefined;
  const signature = rig ? JSON.stringify([bones, pitch, yaw, roll]) : 'supplied';
  const copies = prepared.get(clip) ?? new Map<string, AnimationClip>();
  prepared.set(clip, copies);
  const known = copies.get(signature);
  if (known) return known;

  const copy = clip.clone();
  const roots = rig ? rootTracks(clip, definition, rig) : STOCK_ROOT_TRACKS;
  for (const track of copy.tracks) {
    const up = roots.get(track.name);
    if (up) removeTravel(track, up);
  }
  copies.set(signature, copy);
  return copy;
}

/** Root motion can sit in any node above the pelvis, and those nodes need not be Y-up. */
function rootTracks(clip: AnimationClip, definition: RigDefinition, scene: Object3D): RootTracks {
  const mixer = new AnimationMixer(scene);
  mixer.clipAction(clip).play();
  mixer.update(0);
  const tracks = new Map<string, V>();
  characterBones(scene, definition).Hips?.traverseAncestors(({ name, parent }) => {
    if (!name || !parent) return;
    const toParent = parent.getWorldQuaternion(new Quaternion()).invert();
    tracks.set(`${name}.position`, UP.clone().applyQuaternion(toParent).normalize());
  });
  mixer.stopAllAction().uncacheRoot(scene);
  scene.updateWorldMatrix(true, true);
  return tracks;
}

function removeTravel(track: KeyframeTrack, up: V): void {
  const { values } = track;
  const stride = track.getValueSize();
  // A cubic spline stores in-tangent, value and out-tangent for each keyframe.
  const valueOffset = stride === 9 ? 3 : 0;
  const start = new V().fromArray(values, valueOffset);
  const point = new V();
  for (let at = 0; at < values.length; at += 3) {
    point.fromArray(values, at);
    if (at % stride === valueOffset) point.sub(start).projectOnVector(up).add(start);
    else point.projectOnVector(up);
    point.toArray(values, at);
  }
}
