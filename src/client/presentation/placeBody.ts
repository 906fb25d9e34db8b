// Where the drawn body of somebody is for the coming picture.
import type { Object3D } from '#scene/three.ts';
import type { Person } from '#simulation/characters/person.ts';
import type { CharacterModel } from '../models/characters/characterModel.ts';
import { poseSimpleBody } from './simpleBody.ts';

/** Metres from a seat down to the feet of a model that sits on it. */
const BELOW_SEAT = 0.73;
/** Metres from the surface down to the feet of who swims and of the dead, */
const SWIMS = 1.4;
const FLOATS = 1.6;
/** and metres a second that they sink. */
const DROWNS = 0.9;
const SINKS = 0.6;
/** Metres by which a body that tips over has to move, so that its hips stay where they are. */
const LYING = { back: 0.95, up: 0.12 };

/** The body as it is drawn. All bodies of a drawn world are made here, and can do more than the simulation asks for. */
export const modelOf = ({ model }: Person): CharacterModel => model as CharacterModel;

export function placeBody(person: Person): void {
  const model = modelOf(person);
  const { group } = model;
  group.rotation.set(0, person.yaw + Math.PI, 0, 'XYZ');
  if (model.bodyVisual) {
    group.position.copy(person.boat ? person.local : person.pos);
    return;
  }
  model.setLean(person.alive ? person.lean : 0);
  place(person, group);
  if (!model.animated) poseSimpleBody(model, person);
}

function place(person: Person, group: Object3D): void {
  const { state, stateT, pos, local } = person;
  switch (state) {
    case 'ground':
    case 'deck':
      group.position.copy(state === 'deck' ? local : pos);
      if (person.prone > 0) layDown(person, group, person.prone);
      break;
    case 'air':
      group.position.copy(pos);
      break;
    case 'seat':
      if (person.seat) group.position.copy(person.seat.pos).y -= BELOW_SEAT;
      break;
    case 'swim':
      sink(person, group, SWIMS);
      break;
    case 'drown':
      sink(person, group, SWIMS + DROWNS * stateT);
      break;
    case 'dead':
      placeDead(person, group);
      break;
    case 'vehicle':
      break;
  }
}

/** Whoever falls by themselves, or is still in a vehicle, is not shown by their model. */
function placeDead(person: Person, group: Object3D): void {
  const { diedOn, ragdoll, stateT, boat, local, pos } = person;
  if (ragdoll || diedOn === 'vehicle') return;
  if (diedOn === 'water') {
    sink(person, group, FLOATS + SINKS * stateT);
    return;
  }
  group.position.copy(boat ? local : pos);
  layDown(person, group, 1);
}

function sink({ pos: { x, z }, world }: Person, group: Object3D, depth: number): void {
  group.position.set(x, world.waveHeight(x, z) - depth, z);
}

/** Tips the whole body over, face down; `share` is how far it has come. */
function layDown({ yaw }: Person, { position, rotation }: Object3D, share: number): void {
  rotation.set((Math.PI / 2) * share, yaw + Math.PI, 0, 'YXZ');
  position.x += Math.sin(yaw) * LYING.back * share;
  position.y += LYING.up * share;
  position.z += Math.cos(yaw) * LYING.back * share;
}
