import type { ChatParty } from './message/chatParty.ts';
import type { ChatChannel } from './registry/chatChannel.ts';
import type { ChatRegistry } from './registry/chatRegistry.ts';

/** Whether `reader` may read what `sender` writes. Fails closed: false if the audience rule is missing or throws. */
export function allowed(
  registry: ChatRegistry,
  channel: ChatChannel,
  sender: ChatParty,
  reader: ChatParty,
  onFailure?: (failure: unknown) => void,
): boolean {
  return admits(registry, channel.audience, channel, sender, reader, onFailure);
}

/** Whether `sender` may write on a channel. Without a `send` audience, the read audience applies. */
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
    // Only `true` allows; a truthy value such as a promise does not.
    return registry.audience(audience)?.(sender, reader, channel) === true;
  } catch (failure) {
    onFailure?.(failure);
    return false;
  }
}
