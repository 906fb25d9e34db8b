// Crouch and prone blending, with headroom and slope checks.
import { CHARACTER, type ProneStance } from '#content/stock/character.ts';
import { clamp, lerp } from '#core/math.ts';
import type { CharacterState, Stance } from '../characterState.ts';

/** Lower bound on a mode's prone transition time. */
const MIN_TRANSITION_SECONDS = 0.05;
/** Metres between ground samples under a prone body. */
const GROUND_SAMPLE_SPACING = 0.24;
/** Metres. A larger drop is an edge, not a slope. */
const EDGE_DROP = 0.4;

/** A prone setting, with the mode's override applied. */
export function stanceValue(person: CharacterState, key: keyof ProneStance): number {
  const own = person.world.modeClass?.stances?.prone;
  const value = own ? own[key] : undefined;
  return typeof value === 'number' && Number.isFinite(value) ? value : CHARACTER.prone[key];
}

export const proneAllowed = (person: CharacterState): boolean =>
  person.capabilities.prone !== false && person.world.modeClass?.stances?.prone !== false;

export function stanceOf({ prone, crouch }: CharacterState): Stance {
  if (prone > 0.5) return 'prone';
  return crouch > 0.5 ? 'crouch' : 'stand';
}

export function stanceDrop(person: CharacterState): number {
  const drop = CHARACTER.crouchDrop * person.crouch;
  if (person.prone === 0) return drop;
  const { height } = person.body;
  return height - lerp(height - drop, stanceValue(person, 'height'), person.prone);
}

export function eyeHeight(person: CharacterState): number {
  const up = person.body.eyeHeight - CHARACTER.crouchDrop * person.crouch;
  return person.prone === 0 ? up : lerp(up, stanceValue(person, 'eyeHeight'), person.prone);
}

/** Whether the character can crouch or go prone. One falling in a low passage keeps its stance. */
const hasStance = (person: CharacterState): boolean => {
  const { alive, state } = person;
  if (state === 'air') return alive && !hasRoom(person, person.body.height);
  return alive && (state === 'ground' || state === 'deck');
};

export function updateProne(person: CharacterState, dt: number): void {
  if (person.prone === 0 && !person.input.prone) return;
  if (!hasStance(person) || !proneAllowed(person)) {
    person.prone = 0;
    return;
  }
  const wanted = person.input.prone ? canGoProne(person) : mustStayProne(person);
  const share = dt / Math.max(MIN_TRANSITION_SECONDS, stanceValue(person, 'transition'));
  person.prone = clamp(person.prone + (wanted ? share : -share), 0, 1);
}

const canGoProne = (person: CharacterState): boolean =>
  person.prone > 0 || person.state !== 'ground' || flatEnough(person);

function mustStayProne(person: CharacterState): boolean {
  const crouches = person.capabilities.crouch && person.input.crouch;
  return !hasRoom(person, person.body.height - (crouches ? CHARACTER.crouchDrop : 0));
}

export function updateCrouch(person: CharacterState, dt: number): void {
  updateProne(person, dt);
  const wants = person.input.crouch;
  if (person.crouch === 0 && !wants) return;
  if (!person.capabilities.crouch || !hasStance(person)) {
    person.crouch = 0;
    return;
  }
  const down = wants || !hasRoom(person, person.body.height);
  const change = CHARACTER.crouchRate * dt;
  person.crouch = clamp(person.crouch + (down ? change : -change), 0, 1);
}

const hasRoom = (person: CharacterState, height: number): boolean =>
  person.world.canOccupyHeight?.(person, height) !== false;

function flatEnough(person: CharacterState): boolean {
  const length = stanceValue(person, 'length');
  const rise = Math.abs(groundAlong(person, length / 2) - groundAlong(person, -length / 2));
  return !Number.isFinite(rise) || rise / length <= stanceValue(person, 'maxSlope');
}

/**
 * The ground height at a distance ahead (or behind, if negative). Stops at the edge of a deck, roof or floor, since the
 * ground below doesn't affect a body lying on top.
 */
function groundAlong({ world, pos, yaw }: CharacterState, distance: number): number {
  const steps = Math.ceil(Math.abs(distance) / GROUND_SAMPLE_SPACING);
  let height = pos.y;
  let isBuilt = height > world.map.heightAt(pos.x, pos.z) + EDGE_DROP / 4;
  for (let n = 1; n <= steps; n++) {
    const along = (distance * n) / steps;
    const x = pos.x - Math.sin(yaw) * along;
    const z = pos.z - Math.cos(yaw) * along;
    const next = world.groundHeight(x, z, height);
    if (isBuilt && next < height - EDGE_DROP) return height;
    isBuilt = next > world.map.heightAt(x, z) + EDGE_DROP / 4;
    height = next;
  }
  return height;
}
