// Validates camera poses and applies them to the window's camera.
import { isWithin } from '#core/checks.ts';
import { clamp } from '#core/math.ts';
import { isRecord } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import { Matrix4, PerspectiveCamera, Quaternion } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { isBoundedList } from '#simulation/controls/boundedValues.ts';
import type { CameraPose } from '#simulation/controls/cameraController.ts';
import { bodyPosition } from './bodyPosition.ts';
import { cameraVector, toRotationTuple, toVectorTuple } from './vectors.ts';

export type ValidatedPose = Required<Omit<CameraPose, 'target'>>;

/** In metres. */
const MAX_DISTANCE = 2000;
const MAX_AIM_SKIP = 20;
export const FOV_DEGREES = { min: 10, max: 150, fallback: 72 };
/** Height of the orthographic view, in metres. */
const SPAN = { min: 0.1, max: 2000, fallback: 20 };

const UP = new V(0, 1, 0);

export function validateCameraPose(pose: unknown, character: CharacterState): ValidatedPose {
  if (!isRecord(pose)) throw new Error('Camera must return a pose');
  const position = cameraVector(pose.position);
  if (position.distanceTo(bodyPosition(character, new V())) > MAX_DISTANCE) {
    throw new Error(`Camera exceeds ${MAX_DISTANCE}m from controlled actor`);
  }
  const rotation =
    pose.target === undefined ? rotationOf(pose.rotation) : lookAt(position, cameraVector(pose.target));
  const { projection = 'perspective', fov = FOV_DEGREES.fallback, span = SPAN.fallback, aimSkip } = pose;
  if (
    (projection !== 'perspective' && projection !== 'orthographic') ||
    !isWithin(fov, FOV_DEGREES.min, FOV_DEGREES.max) ||
    !isWithin(span, SPAN.min, SPAN.max)
  ) {
    throw new Error('Invalid camera projection');
  }
  return {
    position: toVectorTuple(position),
    rotation: toRotationTuple(rotation),
    projection,
    fov,
    span,
    body: pose.body === true,
    hands: pose.hands === true,
    aimSkip: Number.isFinite(aimSkip) ? clamp(Number(aimSkip), 0, MAX_AIM_SKIP) : 0,
  };
}

function lookAt(position: V, target: V): Quaternion {
  if (position.distanceToSquared(target) < 1e-8) throw new Error('Camera target equals position');
  return new Quaternion().setFromRotationMatrix(new Matrix4().lookAt(position, target, UP));
}

function rotationOf(value: unknown): Quaternion {
  const rotation = isBoundedList(value, 4) && new Quaternion().fromArray(value);
  if (!rotation || rotation.length() < 1e-8) throw new Error('Invalid camera rotation');
  return rotation.normalize();
}

export function applyCameraPose(
  camera: PerspectiveCamera,
  { position, rotation, projection, fov, span }: ValidatedPose,
): void {
  camera.position.set(...position);
  camera.quaternion.set(...rotation);
  camera.fov = fov;
  camera.zoom = 1;
  // The resize handler calls `updateProjectionMatrix`, which must keep the orthographic projection.
  camera.updateProjectionMatrix =
    projection === 'orthographic'
      ? () => setOrthographic(camera, span)
      : PerspectiveCamera.prototype.updateProjectionMatrix;
  camera.updateProjectionMatrix();
}

/** Sets an orthographic projection that is `span` metres high. */
function setOrthographic(camera: PerspectiveCamera, span: number): void {
  const { projectionMatrix, projectionMatrixInverse, aspect, near, far, coordinateSystem } = camera;
  const up = span / 2;
  const right = up * aspect;
  projectionMatrix.makeOrthographic(-right, right, up, -up, near, far, coordinateSystem);
  projectionMatrixInverse.copy(projectionMatrix).invert();
}
