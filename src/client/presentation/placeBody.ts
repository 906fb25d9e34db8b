// Sets the transform of a character's model for the coming frame.

import type { Object3D } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { BELOW_SEAT } from '../models/characters/animation/postures/sitting.ts';
import type { CharacterModel } from '../models/characters/characterModel.ts';
import { shownYaw } from '../models/characters/motion/shownYaw.ts';
import { placeOccupant } from './placeOccupant.ts';
import { poseSimpleBody } from './simpleBody.ts';

/** Depth of the feet below the water surface, in metres, when swimming and when dead. */
const SWIM_DEPTH = 1.4;
const CORPSE_DEPTH = 1.6;
/** Sinking speeds, in m/s. */
const DROWN_SINK_SPEED = 0.9;
const CORPSE_SINK_SPEED = 0.6;
/** The offset in metres that keeps the hips in place when the body lies down. */
const LYING_OFFSET = { back: 0.95, up: 0.12 };

/** The character's full model. In a rendered world this presentation creates all models, so the cast is safe. */
export const modelOf = ({ model }: CharacterState): CharacterModel => model as CharacterModel;

export function placeBody(person: CharacterState): void {
  const model = modelOf(person);
  const { group } = model;
  group.rotation.set(0, shownYaw(person) + Math.PI, 0, 'XYZ');
  if (model.bodyVisual) {
    group.position.copy(person.boat ? person.local : person.pos);
    return;
  }
  model.setLean(person.alive ? person.lean : 0);
  positionByState(person, group);
  if (!model.animated) poseSimpleBody(model, person);
}

function positionByState(person: CharacterState, group: Object3D): void {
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
      sink(person, group, SWIM_DEPTH);
      break;
    case 'drown':
      sink(person, group, SWIM_DEPTH + DROWN_SINK_SPEED * stateT);
      break;
    case 'dead':
      placeDead(person, group);
      break;
    case 'vehicle':
      placeOccupant(person, modelOf(person), BELOW_SEAT);
      break;
  }
}

/** Ragdolls and characters that died in a vehicle are not shown through their model. */
function placeDead(person: CharacterState, group: Object3D): void {
  const { diedOn, ragdoll, stateT, boat, local, pos } = person;
  if (ragdoll || diedOn === 'vehicle') return;
  if (diedOn === 'water') {
    sink(person, group, CORPSE_DEPTH + CORPSE_SINK_SPEED * stateT);
    return;
  }
  group.position.copy(boat ? local : pos);
  layDown(person, group, 1);
}

function sink({ pos: { x, z }, world }: CharacterState, group: Object3D, depth: number): void {
  group.position.set(x, world.waveHeight(x, z) - depth, z);
}

/** Rotates the whole body face down; `fraction` is the progress from 0 to 1. */
function layDown({ yaw }: CharacterState, { position, rotation }: Object3D, fraction: number): void {
  rotation.set((Math.PI / 2) * fraction, yaw + Math.PI, 0, 'YXZ');
  position.x += Math.sin(yaw) * LYING_OFFSET.back * fraction;
  position.y += LYING_OFFSET.up * fraction;
  position.z += Math.cos(yaw) * LYING_OFFSET.back * fraction;
}
