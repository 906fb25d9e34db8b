import type { ActorRef } from '../characters/actorHandles.ts';
import { amountOf } from '../characters/itemChecks.ts';
import type { ServiceContext } from '../serviceContext.ts';

/** The cash that characters carry. */
export interface WalletServices {
  get(actor: ActorRef): number;
  set(actor: ActorRef, amount: number): void;
  /** Returns false, and spends nothing, if the balance is too low. */
  spend(actor: ActorRef, amount: number): boolean;
}

export const createWalletServices = ({ actor }: ServiceContext): WalletServices =>
  Object.freeze<WalletServices>({
    get: (who) => actor(who).cash,
    set(who, amount) {
      actor(who).cash = amountOf(amount);
    },
    spend(who, amount) {
      const character = actor(who);
      const price = amountOf(amount);
      if (character.cash < price) return false;
      character.cash -= price;
      return true;
    },
  });
