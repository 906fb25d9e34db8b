import type { AnimationKey, CharacterDefinition } from '#content/characters/characterModels.ts';
import {
  type AnimationAction,
  type AnimationClip,
  AnimationMixer,
  LoopOnce,
  LoopRepeat,
  type Object3D,
} from '#scene/three.ts';
import type { CharacterState } from '#simulation/characters/characterState.ts';
import { strikeOf, swingOf } from '../animation/postures/holding.ts';
import { type AnimationState, isSimulated } from './animationState.ts';
import { characterAction, stepsBackwards, strikeClip } from './characterAction.ts';
import { inPlaceClip } from './inPlaceClip.ts';

export const CROSS_FADE_SECONDS = 0.15;
const MAX_STEP_SECONDS = 0.1;
/** These play once and hold their last frame. */
const ONE_SHOTS = new Set<AnimationKey>(['jump', 'runningJump', 'death', 'slash', 'punch', 'standUp']);

/** Plays one actor's clips, with cross-fades. */
export class AnimationController {
  readonly mixer: AnimationMixer;
  readonly scene: Object3D;
  /** A key whose clip the file lacks has no entry. */
  readonly actions = new Map<string, AnimationAction>();
  current: AnimationAction | undefined;
  /** The key last played. Clear it to restart the same clip. */
  key: AnimationKey | undefined;
  /** Whether the arm shows the strike by itself, from beginning to end, because no clip fits. */
  armStrikes = false;
  #inVehicle = false;
  #swing = -1;

  constructor(scene: Object3D, clips: readonly AnimationClip[], definition: CharacterDefinition) {
    this.scene = scene;
    this.mixer = new AnimationMixer(scene);
    for (const [key, name] of Object.entries(definition.animations ?? {})) {
      const clip = clips.find((candidate) => candidate.name === name);
      if (clip) this.actions.set(key, this.mixer.clipAction(inPlaceClip(clip, definition, scene)));
    }
    this.play('idle', 0);
    this.mixer.update(0);
  }

  /** Cross-fades to a clip. `run` falls back to `walk`, everything else to `idle` or the authored pose. */
  play(key: AnimationKey, fade = CROSS_FADE_SECONDS): void {
    const action = this.actions.get(key) ?? this.actions.get(key === 'run' ? 'walk' : 'idle');
    if (key === this.key && action === this.current) return;
    const previous = this.current;
    this.current = action;
    this.key = key;
    if (fade > 0) previous?.fadeOut(fade);
    else previous?.stop();
    if (!action) return;
    const isOneShot = ONE_SHOTS.has(key);
    action.reset().setEffectiveTimeScale(1).setEffectiveWeight(1);
    action.setLoop(isOneShot ? LoopOnce : LoopRepeat, isOneShot ? 1 : Infinity);
    action.clampWhenFinished = isOneShot;
    // A restarted clip has nothing to fade from: the bind pose would flash through.
    if (fade > 0 && action !== previous) action.fadeIn(fade);
    action.play();
  }

  update(dt: number, character: AnimationState): void {
    const inVehicle = character.state === 'vehicle';
    const last = this.#swing;
    this.#swing = isSimulated(character) ? swingOf(character) : -1;
    // On a client, one swing may follow the other without a frame in between.
    if (last < 0 || this.#swing < last - 0.5) this.armStrikes = !this.#hasStrikeFor(character);
    const action = characterAction(character, !this.armStrikes);
    // People get in and out at once; half seated, they would hang in the air beside the vehicle.
    this.play(action, inVehicle === this.#inVehicle ? CROSS_FADE_SECONDS : 0);
    this.#inVehicle = inVehicle;
    if (isSimulated(character) && action === strikeClip(character)) this.showStrike(character);
    else this.current?.setEffectiveTimeScale(stepsBackwards(character) ? -1 : 1);
    this.mixer.update(Math.min(dt, MAX_STEP_SECONDS));
  }

  /** The legs stand still in these clips. */
  #hasStrikeFor(character: AnimationState): boolean {
    const strike = strikeClip(character);
    return !character.moving && this.actions.has(strike) && characterAction(character) === strike;
  }

  /** Puts the current clip where the strike is, so that it lands when the hit does. */
  showStrike(character: CharacterState): void {
    if (!this.current) return;
    this.current.time = strikeOf(character) * this.current.getClip().duration;
    this.current.setEffectiveTimeScale(0);
  }

  dispose(): void {
    this.mixer.stopAllAction().uncacheRoot(this.scene);
  }
}
