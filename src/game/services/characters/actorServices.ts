import type { ModeServices } from '../modeServices.ts';
import { walletFamily } from '../round/wallet.ts';
import type { ServiceContext } from '../serviceContext.ts';
import { equipmentFamily } from './equipment.ts';
import { gearFamily } from './gear.ts';
import { itemFamily } from './items.ts';
import { vitalFamily } from './vitals.ts';

/** The services for characters' possessions and condition. */
export const actorServices = (
  context: ServiceContext,
): Pick<ModeServices, 'items' | 'equipment' | 'vitals' | 'gear' | 'wallet'> => ({
  items: itemFamily(context),
  equipment: equipmentFamily(context),
  vitals: vitalFamily(context),
  gear: gearFamily(context),
  wallet: walletFamily(context),
});
