// The read-only, budgeted view of the world that a camera gets for one call.
import { V } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { eyeWorld, lookQuaternion } from '#simulation/characters/pose/eyes.ts';
import { aimFieldOfView } from '#simulation/combat/weapons/gunView.ts';
import type { CameraActor, CameraContext } from '#simulation/controls/cameraController.ts';
import { bodyPosition } from './bodyPosition.ts';
import { FOV_DEGREES } from './cameraPose.ts';
import type { CameraWorld } from './cameraWorld.ts';
import { cameraVector, toRotationTuple, toVectorTuple } from './vectors.ts';

const MAX_QUERIES = 64;
const MAX_SUBJECTS = 128;
/** In metres. */
const MAX_DISTANCE = 2000;
const isDistance = (value: unknown): boolean =>
  typeof value === 'number' && value >= 0 && value <= MAX_DISTANCE;

interface CameraCall {
  readonly context: CameraContext;
  /** Invalidates the context: any later use of it throws. */
  expire(): void;
}

export function cameraContext(character: CharacterState, world: CameraWorld): CameraCall {
  let isLive = true;
  let queries = 0;
  const eye = eyeWorld(character, new V());
  const eyeRotation = toRotationTuple(lookQuaternion(character, new Quaternion()));
  const renderedEye = world.view ? toVectorTuple(world.view.eye(character, new V())) : toVectorTuple(eye);

  const live = (): void => {
    if (!isLive) throw new Error('Camera context expired');
  };
  const query = (): void => {
    live();
    if (++queries > MAX_QUERIES) throw new Error('Camera query limit exceeded');
  };

  const context: CameraContext = {
    get corpse() {
      live();
      const { corpse } = character;
      if (!corpse || corpse.removed) return undefined;
      const { id, position, phase } = corpse;
      return Object.freeze({ id, position: toVectorTuple(position), phase });
    },
    get wreck() {
      live();
      const { diedOn, diedIn } = character;
      if (character.alive || diedOn !== 'vehicle' || !diedIn || diedIn.alive) return undefined;
      return Object.freeze({ position: toVectorTuple(diedIn.pos), radius: diedIn.def.radius });
    },
    get actor(): CameraActor {
      live();
      return Object.freeze({
        position: toVectorTuple(bodyPosition(character, new V())),
        eye: toVectorTuple(eye),
        eyeRotation,
        yaw: character.yaw,
        worldYaw: character.worldYaw(),
        pitch: character.pitch,
        aim: character.aimT,
        alive: character.alive,
        inVehicle: character.inVehicle === true,
      });
    },
    get actions() {
      live();
      return Object.freeze({ ...character.input.controlActions });
    },
    get eye() {
      live();
      return renderedEye;
    },
    get fov() {
      live();
      const hip = world.preferences?.fov;
      // A weapon may zoom in further than a pose allows.
      return Math.max(
        FOV_DEGREES.min,
        aimFieldOfView(character.item.def, character.inVehicle ? 0 : character.aimT, hip),
      );
    },
    groundHeight(x, z, y) {
      query();
      if (![x, z, y].every(Number.isFinite)) throw new Error('Invalid floor query');
      return world.groundHeight(x, z, y);
    },
    ray(origin, direction, range) {
      query();
      if (!isDistance(range)) throw new Error('Invalid camera query range');
      const rayDirection = cameraVector(direction);
      if (rayDirection.lengthSq() === 0) throw new Error('Camera query direction is zero');
      const hit = world.rayStatic(cameraVector(origin), rayDirection.normalize(), range);
      return hit && Object.freeze({ distance: hit.t });
    },
    subjects(radius = 100) {
      query();
      if (!isDistance(radius)) throw new Error('Invalid subject radius');
      return Object.freeze(subjectsNear(world, eye, radius));
    },
    vehiclePose() {
      live();
      const { vehicle, vseat = 0, yaw, pitch } = character;
      if (!vehicle?.camera) throw new Error('No occupied vehicle');
      const position = new V();
      const rotation = new Quaternion();
      vehicle.camera(vseat, yaw, pitch, position, rotation);
      return Object.freeze({ position: toVectorTuple(position), rotation: toRotationTuple(rotation) });
    },
  };
  return {
    context: Object.freeze(context),
    expire: () => {
      isLive = false;
    },
  };
}

const scratchPosition = new V();

function subjectsNear(
  { characters }: CameraWorld,
  eye: V,
  radius: number,
): ReturnType<CameraContext['subjects']> {
  const near = characters.filter(
    (character) => character.alive && bodyPosition(character, scratchPosition).distanceTo(eye) <= radius,
  );
  return near.slice(0, MAX_SUBJECTS).map((character) =>
    Object.freeze({
      id: character.id,
      position: toVectorTuple(bodyPosition(character, scratchPosition)),
      player: character.isPlayer,
    }),
  );
}
