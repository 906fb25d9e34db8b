import type { Somebody } from './actorHandles.ts';
import type { ServiceContext } from './serviceContext.ts';

/** The points of each character. A new body begins without any. */
export interface ScoreServices {
  get(actor: Somebody): number;
  set(actor: Somebody, points: number): void;
  /** Never takes any away. */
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
