import type { ChatServices } from '../../chat/chatServices.ts';
import type { ActorServices } from './actors.ts';
import type { RoleServices } from './roles.ts';
import type { RoundServices } from './round.ts';
import type { SpawnServices } from './spawn.ts';

/**
 * Everything that a running mode may ask of its world and do in it. Each family of services stands in a file of its
 * own beside this one, which exports what it adds here and a function that makes it from the `ServiceContext`.
 */
export interface ModeServices extends RoundServices {
  readonly chat: ChatServices;
  readonly actors: ActorServices;
  readonly roles: RoleServices;
  readonly spawn: SpawnServices;
}
