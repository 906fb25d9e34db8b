import type { ModeServices } from '../modeServices.ts';
import { createWalletServices } from '../round/wallet.ts';
import type { ServiceContext } from '../serviceContext.ts';
import { createEquipmentServices } from './equipment.ts';
import { createGearServices } from './gear.ts';
import { createItemServices } from './items.ts';
import { createVitalServices } from './vitals.ts';

/** The services for characters' possessions and condition. */
export const actorServices = (
  context: ServiceContext,
): Pick<ModeServices, 'items' | 'equipment' | 'vitals' | 'gear' | 'wallet'> => ({
  items: createItemServices(context),
  equipment: createEquipmentServices(context),
  vitals: createVitalServices(context),
  gear: createGearServices(context),
  wallet: createWalletServices(context),
});
