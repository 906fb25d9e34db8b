import type { Somebody } from '../characters/actorHandles.ts';
import { amountOf } from '../characters/itemChecks.ts';
import type { ServiceContext } from '../serviceContext.ts';

/** The cash that characters carry. */
export interface WalletServices {
  get(actor: Somebody): number;
  set(actor: Somebody, amount: number): void;
  /** Returns false, and spends nothing, if the balance is too low. */
  spend(actor: Somebody, amount: number): boolean;
}

export const walletFamily = ({ actor }: ServiceContext): WalletServices =>
  Object.freeze<WalletServices>({
    get: (who) => actor(who).cash,
    set(who, amount) {
      actor(who).cash = amountOf(amount);
    },
    spend(who, amount) {
      const person = actor(who);
      const price = amountOf(amount);
      if (person.cash < price) return false;
      person.cash -= price;
      return true;
    },
  });
