// Crouching and lying down: how far somebody is, and what is in the way.
import { CHARACTER, type ProneStance } from '#content/stock/character.ts';
import { clamp, lerp } from '#core/math.ts';
import type { Person, Stance } from './person.ts';

/** Seconds: nobody lies down faster, whatever a mode says. */
const SHORTEST_TRANSITION = 0.05;
/** Metres between the places where the ground under a lying body is looked at. */
const GROUND_STEP = 0.24;
/** Metres: what drops further is an edge, not a slope. */
const EDGE = 0.4;

/** A number of lying people, as the mode has it. */
export function stanceValue(person: Person, key: keyof ProneStance): number {
  const own = person.world.modeClass?.stances?.prone;
  const value = own ? own[key] : undefined;
  return typeof value === 'number' && Number.isFinite(value) ? value : CHARACTER.prone[key];
}

export const proneAllowed = (person: Person): boolean =>
  person.capabilities.prone !== false && person.world.modeClass?.stances?.prone !== false;

export function stanceOf({ prone, crouch }: Person): Stance {
  if (prone > 0.5) return 'prone';
  return crouch > 0.5 ? 'crouch' : 'stand';
}

export function stanceDrop(person: Person): number {
  const drop = CHARACTER.crouchDrop * person.crouch;
  if (person.prone === 0) return drop;
  const { height } = person.body;
  return height - lerp(height - drop, stanceValue(person, 'height'), person.prone);
}

export function eyeHeight(person: Person): number {
  const up = person.body.eyeHeight - CHARACTER.crouchDrop * person.crouch;
  return person.prone === 0 ? up : lerp(up, stanceValue(person, 'eyeHeight'), person.prone);
}

/** Whether stances are possible at all. Who falls in a low passage has no room to stretch. */
const hasStance = (person: Person): boolean => {
  const { alive, state } = person;
  if (state === 'air') return alive && !hasRoom(person, person.body.height);
  return alive && (state === 'ground' || state === 'deck');
};

export function updateProne(person: Person, dt: number): void {
  if (person.prone === 0 && !person.input.prone) return;
  if (!hasStance(person) || !proneAllowed(person)) {
    person.prone = 0;
    return;
  }
  const wanted = person.input.prone ? lieDown(person) : getUp(person);
  const share = dt / Math.max(SHORTEST_TRANSITION, stanceValue(person, 'transition'));
  person.prone = clamp(person.prone + (wanted ? share : -share), 0, 1);
}

/** Whether somebody who wants to lie can. */
const lieDown = (person: Person): boolean =>
  person.prone > 0 || person.state !== 'ground' || flatEnough(person);

/** Whether somebody who wants to get up has to go on lying. */
function getUp(person: Person): boolean {
  const crouches = person.capabilities.crouch && person.input.crouch;
  return !hasRoom(person, person.body.height - (crouches ? CHARACTER.crouchDrop : 0));
}

export function updateCrouch(person: Person, dt: number): void {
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

const hasRoom = (person: Person, height: number): boolean =>
  person.world.canOccupyHeight?.(person, height) !== false;

function flatEnough(person: Person): boolean {
  const length = stanceValue(person, 'length');
  const rise = Math.abs(groundAlong(person, length / 2) - groundAlong(person, -length / 2));
  return !Number.isFinite(rise) || rise / length <= stanceValue(person, 'maxSlope');
}

/**
 * Follows the ground that somebody stands on, ahead or behind. It ends where a deck, a roof or a floor does: what lies
 * below the edge doesn't matter to who lies on top.
 */
function groundAlong({ world, pos, yaw }: Person, distance: number): number {
  const steps = Math.ceil(Math.abs(distance) / GROUND_STEP);
  let height = pos.y;
  let isBuilt = height > world.map.heightAt(pos.x, pos.z) + EDGE / 4;
  for (let n = 1; n <= steps; n++) {
    const along = (distance * n) / steps;
    const x = pos.x - Math.sin(yaw) * along;
    const z = pos.z - Math.cos(yaw) * along;
    const next = world.groundHeight(x, z, height);
    if (isBuilt && next < height - EDGE) return height;
    isBuilt = next > world.map.heightAt(x, z) + EDGE / 4;
    height = next;
  }
  return height;
}
