// How a camera wants to stand: checked, then put on the window's one camera.
import { clamp } from '#core/math.ts';
import { isRecord } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { Matrix4, PerspectiveCamera, Quaternion } from '#scene/three.ts';
import type { Person } from '#simulation/characters/person.ts';
import type { CameraPose } from '#simulation/controls/cameraController.ts';
import { bodyPlace } from './bodyPlace.ts';
import { cameraVector, isBounded, listOf, turnOf } from './vectors.ts';

export type CheckedPose = Required<Omit<CameraPose, 'target'>>;

/** Metres. */
const FARTHEST = 2000;
const AIM_SKIP = 20;
/** Degrees. */
const FOV = { least: 10, most: 150, usual: 72 };
/** Metres. */
const SPAN = { least: 0.1, most: 2000, usual: 20 };

const UP = new V(0, 1, 0);
const isWithin = (value: unknown, { least, most }: typeof FOV): value is number =>
  typeof value === 'number' && value >= least && value <= most;

export function validateCameraPose(pose: unknown, person: Person): CheckedPose {
  if (!isRecord(pose)) throw new Error('Camera must return a pose');
  const position = cameraVector(pose.position);
  if (position.distanceTo(bodyPlace(person, new V())) > FARTHEST) {
    throw new Error(`Camera exceeds ${FARTHEST}m from controlled actor`);
  }
  const rotation =
    pose.target === undefined ? rotationOf(pose.rotation) : lookAt(position, cameraVector(pose.target));
  const { projection = 'perspective', fov = FOV.usual, span = SPAN.usual, aimSkip } = pose;
  if (
    (projection !== 'perspective' && projection !== 'orthographic') ||
    !isWithin(fov, FOV) ||
    !isWithin(span, SPAN)
  ) {
    throw new Error('Invalid camera projection');
  }
  return {
    position: listOf(position),
    rotation: turnOf(rotation),
    ...{ projection, fov, span },
    body: pose.body === true,
    hands: pose.hands === true,
    aimSkip: Number.isFinite(aimSkip) ? clamp(Number(aimSkip), 0, AIM_SKIP) : 0,
  };
}

function lookAt(position: V, target: V): Quaternion {
  if (position.distanceToSquared(target) < 1e-8) throw new Error('Camera target equals position');
  return new Quaternion().setFromRotationMatrix(new Matrix4().lookAt(position, target, UP));
}

function rotationOf(value: unknown): Quaternion {
  const rotation = isBounded(value, 4) && new Quaternion().fromArray(value);
  if (!rotation || rotation.length() < 1e-8) throw new Error('Invalid camera rotation');
  return rotation.normalize();
}

export function applyCameraPose(
  camera: PerspectiveCamera,
  { position, rotation, projection, fov, span }: CheckedPose,
): void {
  camera.position.set(...position);
  camera.quaternion.set(...rotation);
  camera.fov = fov;
  camera.zoom = 1;
  // Whoever resizes the window has the projection computed anew, and knows nothing of spans.
  camera.updateProjectionMatrix =
    projection === 'orthographic'
      ? () => projectFlat(camera, span)
      : PerspectiveCamera.prototype.updateProjectionMatrix;
  camera.updateProjectionMatrix();
}

/** Shows so many metres from top to bottom, near or far. */
function projectFlat(camera: PerspectiveCamera, span: number): void {
  const { projectionMatrix, projectionMatrixInverse, aspect, near, far, coordinateSystem } = camera;
  const up = span / 2;
  const right = up * aspect;
  projectionMatrix.makeOrthographic(-right, right, up, -up, near, far, coordinateSystem);
  projectionMatrixInverse.copy(projectionMatrix).invert();
}
