import { communicationFor, type ResolvedCommunication } from '#game/world/chat/communicationFor.ts';
import type { World } from '#game/world/world.ts';
import type { RemoteSession } from './remoteSession.ts';

/** The communication settings of the server, or else of the local round. */
export function communicationInForce(
  world: World & { readonly remote: RemoteSession | undefined },
): ResolvedCommunication {
  const { remote } = world;
  return communicationFor(
    world,
    remote?.hud?.chat?.settings ?? remote?.welcome.serverSettings?.communication,
  );
}
