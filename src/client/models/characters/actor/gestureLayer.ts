// Blends a gesture clip over a stock character's upper body, so that it can strike while it walks or crouches.
import type { AnimationKey } from '#content/characters/characterModels.ts';
import { clamp } from '#core/math.ts';
import { type Bone, Quaternion } from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { strikeOf } from '../animation/postures/holding.ts';
import type { Rig, RigSide } from '../animation/rig.ts';
import { CROSS_FADE_SECONDS } from '../clips/animationController.ts';
import { characterAction } from '../clips/characterAction.ts';
import type { Actor } from './actor.ts';

/** Strikes are short, so they fade in faster than other clips. */
const FADE_IN_SECONDS = 0.06;

type Channel = readonly [bone: Bone, clipRotation: Quaternion];

const offset = new Quaternion();

const armBones = ({ arm, palm, fingers }: RigSide): Bone[] => [
  arm.upper,
  arm.middle,
  arm.lower,
  palm,
  fingers,
];

/**
 * A club keeps the animator's overhead swing, which suits it better than a punch, and so does a blade in a crouch, where
 * the slash would end in the own knee.
 */
const isGesture = (key: AnimationKey, { item, prone, crouch }: CharacterState): boolean =>
  prone === 0 &&
  ((key === 'slash' && crouch < 0.5) || key === 'clap' || (key === 'punch' && item.def.model === undefined));

export class GestureLayer {
  readonly #actor: Actor;
  /** The clip is added to the spine, which keeps aiming and leaning, and replaces the arms. */
  readonly #spine: readonly Channel[];
  readonly #arms: readonly Channel[];
  #weight = 0;

  constructor(actor: Actor, { bones, left, right }: Rig) {
    const channel = (bone: Bone): Channel => [bone, actor.animatedPose.rotationOf(bone)];
    this.#actor = actor;
    this.#spine = [bones.Hips, bones.Abdomen, bones.Torso, bones.Neck, bones.Head].map(channel);
    this.#arms = [...armBones(left), ...armBones(right)].map(channel);
  }

  /** Advances the clip; call before the animator. Returns whether a gesture plays. */
  advance(dt: number, character: CharacterState): boolean {
    const { controller, animatedPose } = this.#actor;
    const key = characterAction(character);
    const plays = isGesture(key, character);
    this.#weight = clamp(this.#weight + (plays ? dt / FADE_IN_SECONDS : -dt / CROSS_FADE_SECONDS), 0, 1);
    if (!plays) {
      // The mixer rests meanwhile, and the gesture fades out from its last frame.
      controller.play(key, 0);
      return false;
    }
    animatedPose.restore();
    controller.play(key, 0);
    if (strikeOf(character) >= 0) controller.showStrike(character);
    controller.mixer.update(dt);
    animatedPose.save();
    return true;
  }

  /** Call after the animator. */
  blend(): void {
    const weight = this.#weight;
    if (weight === 0) return;
    for (const [bone, clip] of this.#spine) bone.quaternion.multiply(offset.identity().slerp(clip, weight));
    for (const [bone, clip] of this.#arms) bone.quaternion.slerp(clip, weight);
  }
}
