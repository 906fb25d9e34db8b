// Connects the chat panel to the world's chat service, or to the server.
import { h } from 'preact';
import { chatForWorld } from '#game/world/chat/chatForWorld.ts';
import type { CommunicationSettings } from '#session/chat/communicationSettings.ts';
import type { ChannelOffer } from '#session/chat/input/channelSelection.ts';
import { communicationInForce } from '../../network/communicationInForce.ts';
import { ChatPanel, type SendReply } from '../../screens/chat/chatPanel.ts';
import { ChatView } from '../../screens/chat/chatView.tsx';
import { mountView } from '../../ui/store.ts';
import type { GameWindow } from '../gameWindow.ts';
import { addViewHost } from '../pageElement.ts';

export function createChatPanel(game: GameWindow): ChatPanel {
  const { world } = game;
  const panel = new ChatPanel({
    screens: game.screens,
    selection: game.channelSelection,
    destinations: () => chatDestinations(game),
    channelLabel: (channel) => chatDestinations(game).find(({ id }) => id === channel)?.label ?? channel,
    canPreview: () => world.state !== 'menu',
    send: (channel, text) => sendChat(game, channel, text),
  });
  world.events.on('chat', (delivery) => {
    if (delivery.participant === world.viewer) panel.message(delivery);
  });
  world.events.on('chatError', ({ message }) => game.developerConsole.write(message, true));
  mountView(panel, addViewHost(), () => h(ChatView, { panel }));
  return panel;
}

/** The round's communication settings. Invalid ones give the defaults and a console error, so call it once per change. */
export function communicationOptions({ world, developerConsole }: GameWindow): CommunicationSettings {
  const { settings, problem } = communicationInForce(world);
  if (problem) developerConsole.write(problem, true);
  return settings;
}

function chatDestinations({ world }: GameWindow): readonly ChannelOffer[] {
  if (world.remote) return world.remote.hud?.chat?.channels ?? [{ id: 'public', label: 'Public' }];
  return world.viewer ? chatForWorld(world).channelsFor(world.viewer) : [];
}

function sendChat({ world }: GameWindow, channel: string, text: string): SendReply | Promise<SendReply> {
  if (world.remote)
    return world.remote.chatRequest({ channel, text, request: `c${Date.now().toString(36)}` });
  if (!world.viewer) return { ok: false, error: 'Join the game to chat' };
  return chatForWorld(world).sendFromParticipant(world.viewer, { channel, text });
}
