import type { ActorRef } from '../characters/actorHandles.ts';
import type { ServiceContext } from '../serviceContext.ts';

/** Per-character scores. A new character starts at 0. */
export interface ScoreServices {
  get(actor: ActorRef): number;
  set(actor: ActorRef, points: number): void;
  /** `points` must not be negative. */
  add(actor: ActorRef, points: number): void;
}

export const createScoreServices = ({ actor, duration }: ServiceContext): ScoreServices =>
  Object.freeze<ScoreServices>({
    get: (who) => actor(who).points,
    set(who, points) {
      actor(who).points = duration(points);
    },
    add(who, points) {
      actor(who).points += duration(points);
    },
  });
