import type { ServiceContext } from './serviceContext.ts';

export interface RuleServices {
  /** Whether hits between friends count, until the next round. */
  friendlyFire(isOn: boolean): void;
}

export const ruleFamily = ({ world, active }: ServiceContext): RuleServices =>
  Object.freeze<RuleServices>({
    friendlyFire(isOn) {
      active();
      world.friendlyFire = Boolean(isOn);
    },
  });
