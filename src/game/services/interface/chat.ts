/*
 * Creates the chat services for a mode's round and hands them to the context's `closing`, under an
 * owner name made from the mode's id.
 */
import { chatForWorld } from '#game/world/chat/chatForWorld.ts';
import { type ChatServices, createChatServices } from '#game/world/chat/chatServices.ts';
import type { ServiceContext } from '../serviceContext.ts';

export function createModeChatServices({
  world,
  mode,
  closing,
  active,
  actor,
  participant,
  handles,
}: ServiceContext): ChatServices {
  const { id = 'custom' } = mode.constructor as { readonly id?: string };
  // The world's mode id wins, then the class's static `id`, then "custom", giving "mode.custom".
  const owner = `mode.${world.modeId ?? id}`;
  return closing.own(createChatServices(chatForWorld(world), { owner, active, actor, participant, handles }));
}
