// Connects voice chat, the communication panel and radio channel selection to the window.
import { h } from 'preact';
import { cycleChannel } from '#session/chat/input/channelSelection.ts';
import { radioContext } from '#session/voice/radio.ts';
import { CommunicationPanel } from '../../screens/communication/communicationPanel.ts';
import { CommunicationView } from '../../screens/communication/communicationView.tsx';
import { mountView } from '../../ui/store.ts';
import { StatusLine } from '../../voice/statusLine.ts';
import { VoiceClient } from '../../voice/voiceClient.ts';
import { channelLabel, heldControls, radioAccess } from '../../voice/voiceWorld.ts';
import type { GameWindow } from '../gameWindow.ts';
import { addViewHost } from '../pageElement.ts';
import { cursorScreen, syncUi } from '../routing/inputMode.ts';

const NOTICE_MS = 4000;

export function createVoiceChat(
  game: GameWindow,
): Pick<GameWindow, 'voice' | 'communication' | 'radioIndicator'> {
  const { world, input } = game;
  const voice = new VoiceClient(world, { notice: (text) => game.banner.show(text, NOTICE_MS) });
  world.voiceClient = voice;
  input.onReset = () => voice.stopCapture();
  window.addEventListener('pagehide', () => voice.dispose(), { once: true });
  const radio = { state: () => voice.state(), selectChannel: (id: string) => selectRadio(game, id) };
  const communication = new CommunicationPanel(world, radio, () => syncUi(game));
  mountView(communication, addViewHost(), () => h(CommunicationView, { panel: communication }));
  return { voice, communication, radioIndicator: new StatusLine('radio-channel') };
}

export const radioSelectable = ({ world, input, voice }: GameWindow): boolean =>
  world.state === 'play' &&
  !input.ui &&
  radioContext({ player: world.player, voiceState: voice.state(), access: radioAccess(world) });

/** Selects a radio channel, also for the player's next characters. */
function selectRadio(game: GameWindow, id: string): void {
  game.voice.selectChannel(id);
  game.channelSelection.choose('voice', id);
  game.radioUser = game.world.player;
}

/** A new character starts on the first channel. */
function restoreRadio(game: GameWindow): void {
  const { player } = game.world;
  const selected = game.channelSelection.selected('voice');
  if (selected === undefined || !player?.alive || player === game.radioUser) return;
  if (game.voice.state().channels.some(({ id }) => id === selected)) selectRadio(game, selected);
}

/**
 * Selects the next or previous channel. Returns whether the input was used: with a single channel, the wheel goes on
 * switching items.
 */
export function cycleRadio(game: GameWindow, step: 1 | -1): boolean {
  if (!radioSelectable(game)) return false;
  const { voice } = game;
  const { channels, channel } = voice.state();
  const next = cycleChannel(channels, channel, step);
  if (next === undefined || next === channel) return false;
  selectRadio(game, next);
  voice.stopCapture();
  game.holdTransmission = true;
  return true;
}

/** Runs in every frame, also behind the main menu. */
export function updateVoice(game: GameWindow): void {
  const { world, input, voice } = game;
  restoreRadio(game);
  if (game.holdTransmission) game.holdTransmission = transmitHeld(game);
  voice.update(input, game.holdTransmission || world.state !== 'play' || input.ui || cursorScreen(game));
  updateRadioIndicator(game);
}

function transmitHeld({ world, input }: GameWindow): boolean {
  const { talk, fire } = heldControls(world, input);
  return talk || fire;
}

function updateRadioIndicator(game: GameWindow): void {
  const hint = game.holdTransmission ? ' · release to talk' : '';
  game.radioIndicator.show(radioSelectable(game) ? `Radio · ${channelLabel(game.voice.state())}${hint}` : '');
}
