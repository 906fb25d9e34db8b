import type { Stance } from '#simulation/characters/person.ts';
import type { Somebody } from './actorHandles.ts';
import type { ServiceContext } from './serviceContext.ts';

export interface StanceServices {
  get(actor: Somebody): Stance;
  /** Whether their body and the mode let them lie down. */
  canProne(actor: Somebody): boolean;
  /** Has somebody stand, crouch or lie, as their own keys would. False where they may not lie. */
  set(actor: Somebody, stance: Stance): boolean;
}

const STANCES: readonly unknown[] = ['stand', 'crouch', 'prone'] satisfies Stance[];

export const stanceFamily = ({ actor }: ServiceContext): StanceServices =>
  Object.freeze<StanceServices>({
    get: (who) => actor(who).stance,
    canProne: (who) => actor(who).proneAllowed,
    set(who, stance) {
      const { input, proneAllowed } = actor(who);
      if (!STANCES.includes(stance)) throw new Error('Unknown stance');
      if (stance === 'prone' && !proneAllowed) return false;
      input.prone = stance === 'prone';
      input.crouch = stance === 'crouch';
      return true;
    },
  });
