import type { World } from '../../world/world.ts';
import type { WorldMode } from '../../world/worldEvents.ts';
import { chatFamily } from './chat.ts';
import type { ModeServices } from './modeServices.ts';
import { roundServices } from './round.ts';
import { roundChecks } from './roundChecks.ts';

export interface ModeServicesSession {
  readonly services: ModeServices;
  /** From now on every service refuses. */
  dispose(): void;
}

/** Makes the services of one round of a mode. They may be made before the round runs, and work once it does. */
export function createModeServices(world: World, mode: WorldMode): ModeServicesSession {
  let isClosed = false;
  const context = roundChecks(world, mode, () => isClosed);
  return {
    services: Object.freeze(Object.assign(roundServices(context), { chat: chatFamily(context) })),
    dispose() {
      try {
        context.closing.dispose();
      } finally {
        isClosed = true;
      }
    },
  };
}
