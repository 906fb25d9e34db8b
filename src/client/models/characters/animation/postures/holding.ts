// Postures for held items other than guns.
import { clamp, lerp, smoothstep } from '#core/math.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import type { Posture } from '../posture.ts';

/** Progress of a melee swing, 0 to 1; negative when not swinging. */
export function swingOf(character: CharacterState & { readonly swingPhase?: number }): number {
  const { swing, swingPhase = -1 } = character;
  return swing ? clamp(swing.t / swing.def.swing, 0, 1) : swingPhase;
}

/** The share of a strike's animation, posture or clip, at which the weapon arrives. */
const ARRIVES = 0.43;

/** Progress of a strike's animation, which arrives when the hit lands. 0 to 1; negative when not swinging. */
export function strikeOf(character: CharacterState): number {
  const progress = swingOf(character);
  const { def } = character.item;
  if (progress < 0 || def.kind !== 'melee') return progress;
  const hit = clamp(def.hitAt / def.swing, 0.25, 0.75);
  return progress < hit ? (ARRIVES * progress) / hit : lerp(ARRIVES, 1, (progress - hit) / (1 - hit));
}

/** Melee: the ready stance, a wind-up over the shoulder, then a strike down across the body. */
export function wielding(posture: Posture, swing: number): void {
  posture.right.fist = 1.45;
  posture.right.spread = 0.2;
  if (swing < 0) {
    posture.right.lift = 0.25 + 0.4 * posture.right.lift;
    posture.right.elbow = 1.25;
    posture.right.inward = 0.15;
    posture.right.wrist = -0.25;
    return;
  }
  const raised = smoothstep(0, 0.26, swing);
  const struck = smoothstep(0.28, 0.48, swing);
  const back = smoothstep(0.72, 1, swing);
  posture.right.lift = lerp(lerp(lerp(0.4, 2.5, raised), 1, struck), 0.3, back);
  posture.right.spread = lerp(lerp(lerp(0.2, 0.75, raised), 0.05, struck), 0.2, back);
  posture.right.inward = lerp(lerp(0.15, -0.2, raised), 0.6, struck) * (1 - 0.7 * back);
  posture.right.elbow = lerp(lerp(lerp(1.25, 1.75, raised), 0.3, struck), 1.25, back);
  posture.right.wrist = lerp(lerp(lerp(-0.25, 0.5, raised), 0.6, struck), -0.25, back);
  const turn = lerp(lerp(0, -0.45, raised), 0.55, struck) * (1 - back);
  posture.twist += turn;
  posture.turn -= turn * 0.9;
  posture.bend += (0.25 * struck - 0.1 * raised) * (1 - back);
  posture.left.lift = lerp(0.3, 0.7, raised) * (1 - struck * 0.6);
  posture.left.elbow = 0.9;
}

/** Bends knees and back to strike something low. The head stays above the feet, where the hitbox is. */
export function reachingDown(
  posture: Posture,
  { pitch, crouch, prone }: CharacterState,
  strike: number,
): void {
  const down = clamp(-pitch, 0, 1) * Math.max(0, 1 - crouch - prone) * Math.sin(Math.PI * strike);
  posture.y -= 0.35 * down;
  posture.z -= 0.25 * down;
  posture.bend += 0.5 * down;
  posture.nod -= 0.5 * down;
}

/** Holds an item out in front. */
export function showing(posture: Posture): void {
  posture.right.lift = 0.28 + 0.25 * posture.right.lift;
  posture.right.elbow = 1.22;
  posture.right.inward = 0.12;
  posture.right.fist = 1.2;
}

/** Carries a case at the side, bending down while healing. */
export function carrying(posture: Posture, isHelping: boolean, time: number): void {
  posture.right.fist = 1.6;
  posture.right.lift *= 0.35;
  posture.right.elbow = 0.12;
  posture.right.spread = 0.16;
  if (!isHelping) return;
  posture.bend += 0.3;
  posture.left.lift = 0.95 + 0.05 * Math.sin(6 * time);
  posture.left.elbow = 0.6 + 0.1 * Math.sin(6 * time);
}

/**
 * How far a throwing arm is raised. It stays up long enough to get there from where it was, also in the windows of
 * others on a server, where a throw begins with the next snapshot.
 */
export const throwRaise = (left: number): number => smoothstep(0.1, 0.45, left);

/** @param left 1 at release, falling to 0 */
export function throwing(posture: Posture, left: number): void {
  const raised = throwRaise(left);
  posture.right.lift = 0.5 + 2 * raised;
  posture.right.elbow = 0.25 + 0.3 * raised;
  posture.right.spread = 0.25 * left;
  posture.right.inward = 0.5 * (1 - left);
  posture.right.fist = 0.2;
  posture.twist += 0.35 * left;
  posture.turn -= 0.3 * left;
  posture.bend += 0.16;
}
