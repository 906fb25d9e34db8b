// Crouch and prone blending, with headroom and slope checks.
import { CHARACTER, type ProneStance } from '#content/stock/character.ts';
import { isFiniteNumber } from '#core/checks.ts';
import { clamp, lerp } from '#core/math.ts';
import type { CharacterState, Stance } from '../characterState.ts';

/** Lower bound on a mode's prone transition time. */
const MIN_TRANSITION_SECONDS = 0.05;
/** Metres between ground samples under a prone body. */
const GROUND_SAMPLE_SPACING = 0.24;
/** Metres. A larger drop is an edge, not a slope. */
const EDGE_DROP = 0.4;
/** Metres between two samples by which a step of stairs rises at most. What is higher isn't lain on. */
const STEP_RISE = 0.3;
/** Whoever gets up is up at less. Clients know a stance to a thousandth, and must predict the step in which it ends. */
const MIN_STANCE = 0.002;

/** A prone setting, with the mode's override applied. */
export function stanceValue(character: CharacterState, key: keyof ProneStance): number {
  const own = character.world.modeClass?.stances?.prone;
  const value = own ? own[key] : undefined;
  return isFiniteNumber(value) ? value : CHARACTER.prone[key];
}

export const proneAllowed = (character: CharacterState): boolean =>
  character.capabilities.prone !== false && character.world.modeClass?.stances?.prone !== false;

export function stanceOf({ prone, crouch }: CharacterState): Stance {
  if (prone > 0.5) return 'prone';
  return crouch > 0.5 ? 'crouch' : 'stand';
}

/** Metres by which a full crouch lowers the body and its eyes: people's, but at most half the eye height of a small body. */
const fullCrouchDrop = ({ body }: CharacterState): number =>
  Math.min(CHARACTER.crouchDrop, body.eyeHeight / 2);

export function stanceDrop(character: CharacterState): number {
  const drop = fullCrouchDrop(character) * character.crouch;
  if (character.prone === 0) return drop;
  const { height } = character.body;
  return height - lerp(height - drop, stanceValue(character, 'height'), character.prone);
}

export function eyeHeight(character: CharacterState): number {
  const up = character.body.eyeHeight - fullCrouchDrop(character) * character.crouch;
  return character.prone === 0 ? up : lerp(up, stanceValue(character, 'eyeHeight'), character.prone);
}

/** Whether the character can be crouched or prone. One that falls can only stay so. */
const hasStance = ({ alive, state }: CharacterState): boolean =>
  alive && (state === 'ground' || state === 'deck' || state === 'air');

/** Whether the character falls further than from a step, and so gets up where there is room. */
const isFalling = ({ state, pos, body, world }: CharacterState): boolean =>
  state === 'air' && pos.y - world.landingHeight(pos.x, pos.z, pos.y) > body.stepUp;

function blend(stance: number, change: number): number {
  const next = clamp(stance + change, 0, 1);
  return change < 0 && next < MIN_STANCE ? 0 : next;
}

export function updateProne(character: CharacterState, dt: number): void {
  const { input, state } = character;
  if (character.prone === 0 && (!input.prone || state === 'air')) return;
  if (!hasStance(character) || !proneAllowed(character)) {
    character.prone = 0;
    return;
  }
  const wanted = input.prone && !isFalling(character) ? canGoProne(character) : mustStayProne(character);
  const share = dt / Math.max(MIN_TRANSITION_SECONDS, stanceValue(character, 'transition'));
  character.prone = blend(character.prone, wanted ? share : -share);
}

const canGoProne = (character: CharacterState): boolean =>
  character.prone > 0 || character.state !== 'ground' || flatEnough(character);

/** Whether a character that wants to lie does so where it is, or as soon as it lands. */
export const canLie = (character: CharacterState): boolean =>
  hasStance(character) && proneAllowed(character) && canGoProne(character);

function mustStayProne(character: CharacterState): boolean {
  const crouches = character.capabilities.crouch && character.input.crouch;
  return !hasRoom(character, character.body.height - (crouches ? fullCrouchDrop(character) : 0));
}

export function updateCrouch(character: CharacterState, dt: number): void {
  updateProne(character, dt);
  const { input, state } = character;
  if (character.crouch === 0 && (!input.crouch || state === 'air')) return;
  if (!character.capabilities.crouch || !hasStance(character)) {
    character.crouch = 0;
    return;
  }
  const down = (input.crouch && !isFalling(character)) || !hasRoom(character, character.body.height);
  const change = CHARACTER.crouchRate * dt;
  character.crouch = blend(character.crouch, down ? change : -change);
}

const hasRoom = (character: CharacterState, height: number): boolean =>
  character.world.canOccupyHeight(character, height);

const flatEnough = (character: CharacterState): boolean =>
  Math.abs(slopeUnder(character, true)) <= stanceValue(character, 'maxSlope');

/**
 * How much the ground under a lying body rises towards its head, or another heading, in metres per metre. Cliffs end it
 * like walls and edges, unless `acrossCliffs` is set.
 */
export function slopeUnder(character: CharacterState, acrossCliffs = false, yaw = character.yaw): number {
  if (character.state !== 'ground') return 0;
  const length = stanceValue(character, 'length');
  const rise =
    groundAlong(character, yaw, length / 2, acrossCliffs) -
    groundAlong(character, yaw, -length / 2, acrossCliffs);
  return Number.isFinite(rise) ? rise / length : 0;
}

/**
 * The ground height at a distance ahead (or behind, if negative). Stops at the edge of a deck, roof or floor, since the
 * ground below doesn't affect a body lying on top.
 */
function groundAlong(
  { world, pos }: CharacterState,
  yaw: number,
  distance: number,
  acrossCliffs: boolean,
): number {
  const steps = Math.ceil(Math.abs(distance) / GROUND_SAMPLE_SPACING);
  let height = pos.y;
  let isBuilt = height > world.map.heightAt(pos.x, pos.z) + EDGE_DROP / 4;
  for (let n = 1; n <= steps; n++) {
    const along = (distance * n) / steps;
    const x = pos.x - Math.sin(yaw) * along;
    const z = pos.z - Math.cos(yaw) * along;
    const next = world.landingHeight(x, z, height);
    if ((isBuilt || !acrossCliffs) && next < height - EDGE_DROP) return height;
    isBuilt = next > world.map.heightAt(x, z) + EDGE_DROP / 4;
    if ((isBuilt || !acrossCliffs) && next > height + STEP_RISE) return height;
    height = next;
  }
  return height;
}
