import { communicationFor } from '#game/world/chat/communicationFor.ts';
import type { World } from '#game/world/world.ts';
import { type CommunicationSettings, communicationSettings } from '#session/chat/communicationSettings.ts';
import type { RemoteSession } from './remoteSession.ts';

/** The communication settings of the local round, or of the server. Throws if they are invalid. */
export function communicationInForce(
  world: World & { readonly remote: RemoteSession | undefined },
): CommunicationSettings {
  if (!world.remote) return communicationFor(world);
  const { hud, welcome } = world.remote;
  return communicationSettings(
    world.modeClass?.communication,
    hud?.chat?.settings ?? welcome.serverSettings?.communication,
  );
}
