import type { ChatParty } from './chatParty.ts';
import type { ChatChannel } from './vocabulary/chatChannel.ts';
import type { ChatRegistry } from './vocabulary/chatRegistry.ts';

/** Whether somebody may read what another writes. Without its rule, and when that fails, nobody may. */
export function allowed(
  registry: ChatRegistry,
  channel: ChatChannel,
  sender: ChatParty,
  reader: ChatParty,
  onFailure?: (failure: unknown) => void,
): boolean {
  return admits(registry, channel.audience, channel, sender, reader, onFailure);
}

/** Whether somebody may write on a channel. Where nobody has settled that, it is who could read themselves there. */
export const canSend = (registry: ChatRegistry, channel: ChatChannel, sender: ChatParty): boolean =>
  sender.kind === 'system' || admits(registry, channel.send ?? channel.audience, channel, sender, sender);

function admits(
  registry: ChatRegistry,
  audience: string,
  channel: ChatChannel,
  sender: ChatParty,
  reader: ChatParty,
  onFailure?: (failure: unknown) => void,
): boolean {
  try {
    // Anything but true means no: a promise, say.
    return registry.audience(audience)?.(sender, reader, channel) === true;
  } catch (failure) {
    onFailure?.(failure);
    return false;
  }
}
