// What a camera can see in one call, and how much of it.
import { V } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import { eyeWorld, lookQuaternion } from '#simulation/characters/eyes.ts';
import type { Person } from '#simulation/characters/person.ts';
import { aimFieldOfView } from '#simulation/combat/gunView.ts';
import type { CameraContext, FilmedActor } from '#simulation/controls/cameraController.ts';
import { bodyPlace } from './bodyPlace.ts';
import type { CameraWorld } from './cameraWorld.ts';
import { cameraVector, listOf, turnOf } from './vectors.ts';

const QUERIES = 64;
const MOST_SUBJECTS = 128;
/** Metres. */
const FARTHEST = 2000;
const isDistance = (value: unknown): boolean => typeof value === 'number' && value >= 0 && value <= FARTHEST;

export interface CameraCall {
  readonly context: CameraContext;
  /** Voids the context: whoever kept it gets nothing more from it. */
  expire(): void;
}

export function cameraContext(person: Person, world: CameraWorld): CameraCall {
  let isLive = true;
  let queries = 0;
  const eye = eyeWorld(person, new V());
  const eyeRotation = turnOf(lookQuaternion(person, new Quaternion()));
  const drawnEye = world.view ? listOf(world.view.eye(person, new V())) : listOf(eye);

  const live = (): void => {
    if (!isLive) throw new Error('Camera context expired');
  };
  const query = (): void => {
    live();
    if (++queries > QUERIES) throw new Error('Camera query limit exceeded');
  };

  const context: CameraContext = {
    get corpse() {
      live();
      const { corpse } = person;
      if (!corpse || corpse.removed) return undefined;
      const { id, position, phase } = corpse;
      return Object.freeze({ id, position: listOf(position), phase });
    },
    get actor(): FilmedActor {
      live();
      return Object.freeze({
        position: listOf(bodyPlace(person, new V())),
        eye: listOf(eye),
        eyeRotation,
        yaw: person.yaw,
        worldYaw: person.worldYaw(),
        pitch: person.pitch,
        aim: person.aimT,
        alive: person.alive,
        inVehicle: person.inVehicle === true,
      });
    },
    get actions() {
      live();
      return Object.freeze({ ...person.input.controlActions });
    },
    get eye() {
      live();
      return drawnEye;
    },
    get fov() {
      live();
      const hip = world.preferences?.fov;
      return aimFieldOfView(person.item.def, person.inVehicle ? 0 : person.aimT, hip);
    },
    groundHeight(x, z, y) {
      query();
      if (![x, z, y].every(Number.isFinite)) throw new Error('Invalid floor query');
      return world.groundHeight(x, z, y);
    },
    ray(origin, direction, range) {
      query();
      if (!isDistance(range)) throw new Error('Invalid camera query range');
      const along = cameraVector(direction);
      if (along.lengthSq() === 0) throw new Error('Camera query direction is zero');
      const hit = world.rayStatic(cameraVector(origin), along.normalize(), range);
      return hit && Object.freeze({ distance: hit.t });
    },
    subjects(radius = 100) {
      query();
      if (!isDistance(radius)) throw new Error('Invalid subject radius');
      return Object.freeze(subjectsNear(world, eye, radius));
    },
    vehiclePose() {
      live();
      const { vehicle, vseat = 0, yaw, pitch } = person;
      if (!vehicle?.camera) throw new Error('No occupied vehicle');
      const position = new V();
      const rotation = new Quaternion();
      vehicle.camera(vseat, yaw, pitch, position, rotation);
      return Object.freeze({ position: listOf(position), rotation: turnOf(rotation) });
    },
  };
  return {
    context: Object.freeze(context),
    expire: () => {
      isLive = false;
    },
  };
}

const place = new V();

function subjectsNear(
  { characters }: CameraWorld,
  eye: V,
  radius: number,
): ReturnType<CameraContext['subjects']> {
  const near = characters.filter(
    (person) => person.alive && bodyPlace(person, place).distanceTo(eye) <= radius,
  );
  return near.slice(0, MOST_SUBJECTS).map((person) =>
    Object.freeze({
      id: person.id,
      position: listOf(bodyPlace(person, place)),
      player: person.isPlayer,
    }),
  );
}
