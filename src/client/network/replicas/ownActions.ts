// What the player does with the item in hand. Their own actions begin with the newest snapshot and run on here, together
// with the sound, the recoil and the ammunition, which don't wait for the interpolated time either.
import type { Character } from '#simulation/characterEntity/character.ts';
import { decayGestures } from '#simulation/characterEntity/characterStep.ts';
import type { Pose } from './characterFields.ts';
import { saneNumber } from './interpolation.ts';

/** The pose values that count down, and that belong to the player's own actions. */
export const COUNTDOWNS: ReadonlySet<keyof Pose> = new Set(['fireAnim', 'throwAnim', 'reloadT']);
/** A value that is this much earlier than the one shown here belongs to a new throw or swing, and isn't jitter. */
const RESTARTED = 0.5;
/** Seconds. The server ends a reload, since the rounds arrive with its end. */
const RELOAD_END = 0.001;

/** Takes over what has begun or ended. `used` is the item that was in hand before this snapshot. */
export function followActions(character: Character, pose: Pose, used: Character['item']['def']): void {
  const { throwAnim = 0, reloadT = 0, swingPhase = -1 } = pose;
  character.reloadT = saneNumber(reloadT);
  if (throwAnim > character.throwAnim + RESTARTED) {
    character.throwAnim = saneNumber(throwAnim);
    if (used.kind === 'throwable') character.cooldown = used.cooldown;
  }
  const { def } = character.item;
  if (swingPhase < 0 || !('swing' in def)) character.swing = undefined;
  else if (!character.swing || swingPhase < character.swing.t / def.swing - RESTARTED)
    character.swing = { def, t: saneNumber(swingPhase) * def.swing, hit: false };
}

export function runActions(character: Character, dt: number): void {
  decayGestures(character, dt);
  const { reloadT, swing } = character;
  if (reloadT > 0) character.reloadT = Math.max(RELOAD_END, reloadT - dt);
  if (swing) swing.t = Math.min(swing.def.swing, swing.t + dt);
}
