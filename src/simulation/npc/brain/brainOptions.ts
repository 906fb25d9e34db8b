import type { Vector3Like } from '#core/vector.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { NpcProfile } from '../../roles/profile.ts';

/** Where an NPC stands guard. Without `y`, at its own height. */
export interface Post {
  readonly x: number;
  readonly y?: number;
  readonly z: number;
  /** Radians; it faces (sin, cos) on the ground. */
  readonly heading?: number | undefined;
}

interface CoverArea {
  readonly center: Vector3Like;
  /** Metres. */
  readonly radius: number;
}

/** Adjustments of a role for one NPC. */
export interface BrainSettings {
  /** NPCs that share this object patrol together and share their sightings. */
  readonly squad?: object | undefined;
  readonly profile?: Partial<NpcProfile> | undefined;
  /** Score multipliers by behaviour; 0 disables one. */
  readonly weights?: Readonly<Record<string, number>> | undefined;
  readonly post?: Post | undefined;
  /** Returning false pauses the NPC. */
  readonly enabled?: (() => unknown) | undefined;
  /** Returning false rules out a target. */
  readonly validTarget?: ((target: Character) => unknown) | undefined;
  readonly onScare?: (() => void) | undefined;
  readonly onRelease?: (() => void) | undefined;
  /** The area within which it seeks cover. */
  readonly coverArea?: (() => CoverArea | undefined) | undefined;
  /** A point towards which it prefers to take cover. */
  readonly coverGoal?: (() => Vector3Like | undefined) | undefined;
}

export const BRAIN_SETTINGS: Readonly<Record<keyof BrainSettings, true>> = {
  squad: true,
  profile: true,
  weights: true,
  post: true,
  enabled: true,
  validTarget: true,
  onScare: true,
  onRelease: true,
  coverArea: true,
  coverGoal: true,
};
