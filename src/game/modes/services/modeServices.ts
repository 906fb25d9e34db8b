import type { ChatServices } from '../../chat/chatServices.ts';
import type { RoundServices } from './round.ts';

/**
 * Everything that a running mode may ask of its world and do in it. Each family of services stands in a file of its
 * own beside this one, which exports what it adds here and a function that makes it from the `ServiceContext`.
 */
export interface ModeServices extends RoundServices {
  readonly chat: ChatServices;
}
