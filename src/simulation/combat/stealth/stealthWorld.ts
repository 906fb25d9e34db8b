// What stealth needs from its world.
import type { V } from '#core/vector.ts';
import type { CharacterState, HeldItem } from '../../characters/characterState.ts';
import type { Actor, HasEvents, HasMode, HasTime } from '../../world.ts';

interface Sighting {
  readonly observer: CharacterState;
  readonly target: CharacterState;
}

export interface StealthEvents {
  /** An NPC has noticed somebody. */
  spotted: Sighting;
  /** An NPC no longer sees somebody whom it had noticed. */
  lostSight: Sighting;
}

/** The events that heat the map. */
interface NoisyEvents {
  shot: { readonly character: CharacterState; readonly item: HeldItem['def'] };
  hurt: { readonly character: CharacterState; readonly attacker: Actor | undefined };
  explosion: { readonly pos: V };
}

/** The factors whose product is a target's visibility. */
export type DetectionFactors = Readonly<
  Record<'distance' | 'darkness' | 'stance' | 'movement' | 'camo' | 'concealment' | 'shooting', number>
>;

interface DetectionDetails {
  readonly parts: DetectionFactors;
  /** The combat heat at the target. */
  readonly heat: number;
  /** Metres between the eyes. */
  readonly distance: number;
  readonly spotted: boolean;
}

export interface StealthHooks {
  readonly dayNight: boolean;
  onSpotted(observer: CharacterState, target: CharacterState): void;
  onLostSight(observer: CharacterState, target: CharacterState): void;
  /** A returned number replaces the score. */
  modifyDetection(
    observer: CharacterState,
    target: CharacterState,
    score: number,
    details: DetectionDetails,
  ): unknown;
}

export interface StealthRules {
  /** Overrides of the stock stealth settings. */
  readonly stealth?: unknown;
}

export interface StealthWorld extends HasTime, HasEvents<StealthEvents & NoisyEvents>, HasMode<StealthHooks> {
  readonly modeClass: StealthRules | undefined;
  readonly characters: readonly CharacterState[];
  readonly daylight: { readonly lampLevel: number };
}
