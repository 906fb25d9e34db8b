// The fight loop on foot: close in, fire a burst while strafing, reposition.
import { AI } from '#content/stock/npcCombat.ts';
import { flatDistance, QUARTER_TURN, wrapAngle } from '#core/math.ts';
import type { V } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { AiState } from './aiState.ts';
import { beginAttack } from './attack.ts';
import { closeIn } from './closeIn.ts';
import { between } from './npcWorld.ts';
import { face } from './walking.ts';
import { maxRange, preferredRange } from './weapons.ts';

/** Multiples of the weapon's preferred range. */
const RANGE = { sprint: 2.5, attack: 1.3, retreat: 0.55, closeIn: 1.4, backOff: 0.6 };
const MIN_ATTACK_METRES = 6;
const AIM_DOWN_SIGHTS_METRES = 25;
const SWITCH_SIDE_CHANCE = 0.4;
/** How an animal paces before prey out of reach: as a fraction of full speed, and between these distances in metres. */
const PACING = { speed: 0.6, min: 5, max: 10 };

/** One step. A fight mode that is entered on the way acts in the same step. */
export function onFoot(ai: AiState, dt: number, target: Character, point: V): void {
  // The eyes of one that lies are beside its middle, which a blow has to reach.
  const distance = flatDistance(ai.c.pos, target.prone ? target.pos : point);
  if (ai.mode === 'approach' || ai.mode === 'drive') approach(ai, target, point, distance);
  if (ai.mode === 'attack') strafeAndFire(ai, dt, target, point, distance);
  if (ai.mode === 'reposition') reposition(ai, point, distance);
}

function approach(ai: AiState, target: Character, { x, z }: V, distance: number): void {
  const wanted = preferredRange(ai.c);
  if (distance <= Math.max(RANGE.attack * wanted, MIN_ATTACK_METRES)) {
    ai.navi.stop();
    beginAttack(ai);
    return;
  }
  const isMoving = ai.moveToward(x, z, {
    sprint: distance > RANGE.sprint * wanted,
    repath: 5,
    y: target.pos.y,
  });
  const isMelee = ai.c.item.def.kind === 'melee';
  if (!isMoving && !ai.navi.waiting && (isMelee || distance < maxRange(ai.c))) beginAttack(ai);
}

function strafeAndFire(ai: AiState, dt: number, target: Character, point: V, distance: number): void {
  const { c, world } = ai;
  const { input } = c;
  const { def } = c.item;
  if (def.kind === 'melee') {
    if (!closeIn(ai, target, distance, def.range)) return;
  } else {
    input.moveX = 0.45 * ai.side;
    if (distance < RANGE.retreat * preferredRange(c)) input.moveY = -0.6;
  }
  input.aim = def.kind === 'gun' && distance > AIM_DOWN_SIGHTS_METRES;
  if (!ai.attack(dt, target, point, distance)) return;
  if (world.random() < SWITCH_SIDE_CHANCE) ai.side = -ai.side;
  ai.setMode('reposition', between(world, ...AI.repositionTime) * (def.kind === 'gun' && def.auto ? 0.5 : 1));
}

function reposition(ai: AiState, point: V, distance: number): void {
  const { c, world } = ai;
  const { input } = c;
  const ratio = distance / preferredRange(c);
  const isOver = ai.timer > ai.modeFor;
  face(c, point);
  const isOutOfReach = c.item.def.kind === 'melee' && world.time < ai.outOfReachUntil;
  const isBlocked = world.time < ai.blockedStrafe.until;
  if (isOutOfReach && (isBlocked || distance < PACING.max)) {
    // Closing in, it would only stand at the wall or fence between them.
    const turn = isBlocked || distance < PACING.min ? 1.5 * QUARTER_TURN : QUARTER_TURN;
    c.yaw = wrapAngle(c.yaw - ai.side * turn);
    input.moveY = PACING.speed;
    if (isOver) ai.side = -ai.side;
  } else {
    input.moveX = ai.side;
    input.moveY = ratio > RANGE.closeIn ? 0.7 : ratio < RANGE.backOff ? -0.7 : 0;
  }
  if (isOver) ai.setMode('approach');
}
