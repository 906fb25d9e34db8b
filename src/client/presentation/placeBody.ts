// Sets the transform of a character's model for the coming frame.
import { CHARACTER } from '#content/stock/character.ts';
import { type Object3D, Quaternion, Vector3 } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { slopeUnder } from '#simulation/characters/pose/stances.ts';
import { BELOW_SEAT } from '../models/characters/animation/postures/sitting.ts';
import type { CharacterModel } from '../models/characters/characterModel.ts';
import { toppled } from '../models/characters/creatureBody.ts';
import { shownYaw } from '../models/characters/motion/shownYaw.ts';
import { mountedGunOf, occupantMarkerOf } from '../models/vehicles/occupants.ts';
import { poseSimpleBody } from './simpleBody.ts';

/** Depth of the feet below the water surface, in metres, when swimming and when dead. */
const SWIM_DEPTH = 1.4;
const CORPSE_DEPTH = 1.6;
/** Height of a corpse's position above the ground that it lies on, in metres. */
const CORPSE_HEIGHT = 0.2;
/** Sinking speeds, in m/s. */
const DROWN_SINK_SPEED = 0.9;
const CORPSE_SINK_SPEED = 0.6;
/** The offset in metres that keeps the hips in place when the body lies down. */
const LYING_OFFSET = { back: 0.95, up: 0.12 };

const markerScale = new Vector3();
const ahead = new Vector3();
const toSeat = new Quaternion();

/** The character's full model. In a rendered world this presentation creates all models, so the cast is safe. */
export const modelOf = ({ model }: CharacterState): CharacterModel => model as CharacterModel;

export function placeBody(character: CharacterState): void {
  const model = modelOf(character);
  const { group } = model;
  // Whoever steers a boat faces the bow, wherever they look.
  group.rotation.set(0, character.driving ? 0 : shownYaw(character) + Math.PI, 0, 'XYZ');
  model.setLean(character.alive ? character.lean : 0);
  positionByState(character, group);
  if (!model.animated && !model.bodyVisual) poseSimpleBody(model, character);
}

function positionByState(character: CharacterState, group: Object3D): void {
  const { state, stateT, pos, local } = character;
  switch (state) {
    case 'ground':
    case 'deck':
      group.position.copy(state === 'deck' ? local : pos);
      if (character.prone > 0 && !modelOf(character).bodyVisual) layDown(character, group, character.prone);
      break;
    case 'air':
      group.position.copy(pos);
      break;
    case 'seat':
      if (character.seat) group.position.copy(character.seat.pos).y -= BELOW_SEAT;
      break;
    case 'swim':
      sink(character, group, SWIM_DEPTH);
      break;
    case 'drown':
      if (character.corpse) placeDead(character, group);
      else sink(character, group, SWIM_DEPTH + DROWN_SINK_SPEED * stateT);
      break;
    case 'dead':
      placeDead(character, group);
      break;
    case 'vehicle':
      placeOccupant(character, group);
      break;
    default:
      state satisfies never;
  }
}

/**
 * Puts a vehicle's occupant on its seat, or hides it if the vehicle's model marks none. The body stays outside the
 * vehicle's node tree, which is recoloured and disposed as a whole.
 */
function placeOccupant(character: CharacterState, group: Object3D): void {
  const marker = occupantMarkerOf(character);
  // The camera decides about the viewer's own body.
  if (!character.isViewer) group.visible = marker !== undefined;
  if (!marker) return;
  marker.updateWorldMatrix(true, false);
  marker.matrixWorld.decompose(group.position, group.quaternion, markerScale);
  group.translateY(-BELOW_SEAT);
  const gun = mountedGunOf(character);
  if (!gun) return;
  gun.getWorldDirection(ahead).applyQuaternion(toSeat.copy(group.quaternion).invert());
  group.rotateY(Math.atan2(ahead.x, ahead.z));
}

/** Ragdolls and characters that died in a vehicle are not shown through their model. */
function placeDead(character: CharacterState, group: Object3D): void {
  const { diedOn, ragdoll, stateT, boat, local, pos, corpse, world } = character;
  if (ragdoll || diedOn === 'vehicle') return;
  if (modelOf(character).bodyVisual) {
    // It has no ragdoll that falls and floats, so it follows its corpse, and lies down by itself.
    group.position.copy(boat ? local : (corpse?.position ?? pos));
    if (corpse && diedOn === 'water') {
      // It comes up from where it swam.
      sink(character, group, SWIM_DEPTH);
      group.position.lerp(corpse.position, toppled(character));
    } else if (corpse && !boat) {
      const { x, y, z } = group.position;
      // It topples where it stands, while the corpse falls from the height of a person's hips.
      group.position.y = Math.min(y - CORPSE_HEIGHT, Math.max(pos.y, world.landingHeight(x, z, y)));
    }
    return;
  }
  if (diedOn === 'water') {
    sink(character, group, CORPSE_DEPTH + CORPSE_SINK_SPEED * stateT);
    return;
  }
  group.position.copy(boat ? local : pos);
  layDown(character, group, 1);
}

/** `depth` is that of a human's feet. */
function sink({ pos: { x, z }, world, body }: CharacterState, group: Object3D, depth: number): void {
  group.position.set(x, world.waveHeight(x, z) - (depth * body.eyeHeight) / CHARACTER.eyeHeight, z);
}

/** Rotates the whole body face down, along the ground; `fraction` is the progress from 0 to 1. */
function layDown(character: CharacterState, { position, rotation }: Object3D, fraction: number): void {
  const { yaw } = character;
  const slope = slopeUnder(character);
  rotation.set((Math.PI / 2 - Math.atan(slope)) * fraction, yaw + Math.PI, 0, 'YXZ');
  position.x += Math.sin(yaw) * LYING_OFFSET.back * fraction;
  position.y += (LYING_OFFSET.up - LYING_OFFSET.back * slope) * fraction;
  position.z += Math.cos(yaw) * LYING_OFFSET.back * fraction;
}
