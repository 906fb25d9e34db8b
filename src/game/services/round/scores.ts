import type { Somebody } from '../characters/actorHandles.ts';
import type { ServiceContext } from '../serviceContext.ts';

/** Per-character scores. A new character starts at 0. */
export interface ScoreServices {
  get(actor: Somebody): number;
  set(actor: Somebody, points: number): void;
  /** `points` must not be negative. */
  add(actor: Somebody, points: number): void;
}

export const scoreFamily = ({ actor, duration }: ServiceContext): ScoreServices =>
  Object.freeze<ScoreServices>({
    get: (who) => actor(who).points,
    set(who, points) {
      actor(who).points = duration(points);
    },
    add(who, points) {
      actor(who).points += duration(points);
    },
  });
