import type { ServiceContext } from '../serviceContext.ts';

export interface RuleServices {
  /** Enables or disables friendly fire for this round. */
  friendlyFire(isOn: boolean): void;
}

export const createRuleServices = ({ world, active }: ServiceContext): RuleServices =>
  Object.freeze<RuleServices>({
    friendlyFire(isOn) {
      active();
      world.friendlyFire = Boolean(isOn);
    },
  });
