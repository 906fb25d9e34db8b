import type { Stance } from '#simulation/characters/characterState.ts';
import type { ServiceContext } from '../serviceContext.ts';
import type { ActorRef } from './actorHandles.ts';

export interface StanceServices {
  get(actor: ActorRef): Stance;
  /** Whether the body and the mode allow going prone. */
  canProne(actor: ActorRef): boolean;
  /**
   * Sets the stance in the character's input. Returns false if prone is not allowed. Controllers write that input in
   * every step: players keep the stance of their keys, and an NPC crouches only while its behaviour or policy asks.
   */
  set(actor: ActorRef, stance: Stance): boolean;
}

const STANCES: readonly unknown[] = ['stand', 'crouch', 'prone'] satisfies Stance[];

export const createStanceServices = ({ actor }: ServiceContext): StanceServices =>
  Object.freeze<StanceServices>({
    get: (who) => actor(who).stance,
    canProne: (who) => actor(who).proneAllowed,
    set(who, stance) {
      const { input, proneAllowed } = actor(who);
      if (!STANCES.includes(stance))
        throw new Error('Unknown stance', { cause: `use one of ${STANCES.join(', ')}` });
      if (stance === 'prone' && !proneAllowed) return false;
      input.prone = stance === 'prone';
      input.crouch = stance === 'crouch';
      return true;
    },
  });
