import { isWithin } from '#core/checks.ts';
import type { ServiceContext } from '../serviceContext.ts';

export interface HealthServices {
  /** Sets the fraction of maximum health (0 to 1) above which health regenerates: `{ above: 0.5 }`. */
  setRegeneration(rule: { readonly above: number }): void;
}

export const createHealthServices = ({ mode, active }: ServiceContext): HealthServices =>
  Object.freeze<HealthServices>({
    setRegeneration(rule) {
      active();
      const above: unknown = rule?.above;
      if (!isWithin(above, 0, 1)) throw new Error('Regeneration threshold must be 0–1');
      (mode as { regenAbove?: number }).regenAbove = above;
    },
  });
