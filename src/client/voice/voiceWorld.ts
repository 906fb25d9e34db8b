// What voice chat reads from the window's world, in local play and on a server.
import { GameMode } from '#game/modes/gameMode.ts';
import { voicePolicyOf } from '#game/services/interface/voice.ts';
import type { World } from '#game/world/world.ts';
import type { RadioAccess } from '#session/chat/communicationSettings.ts';
import type { VoiceState } from '#session/voice/radio.ts';
import { interfaceProfile, profileFor } from '#simulation/playerInput/inputProfiles.ts';
import { type DeviceState, readActions } from '../controls/readActions.ts';
import { communicationInForce } from '../network/communicationInForce.ts';
import type { RemoteSession } from '../network/remoteSession.ts';
import type { ClientPreferences } from '../settings/clientPreferences.ts';
import type { HeldControls } from './talkInput.ts';

export type VoiceWorld = World & {
  readonly preferences: ClientPreferences;
  readonly remote: RemoteSession | undefined;
};

const NO_VOICE: VoiceState = Object.freeze({
  enabled: false,
  range: 0,
  channels: [],
  channel: '',
  radio: false,
  muted: false,
});

export function voiceState({ remote, mode, player }: VoiceWorld): VoiceState {
  if (remote) return remote.hud?.voice ?? NO_VOICE;
  return (mode instanceof GameMode && voicePolicyOf(mode)?.state(player)) || NO_VOICE;
}

export const channelLabel = ({ channels, channel }: VoiceState): string =>
  channels.find(({ id }) => id === channel)?.label ?? 'No channel';

export function selectLocalChannel({ mode, player, guard }: VoiceWorld, id: string): void {
  if (!player || !(mode instanceof GameMode)) return;
  guard.run('The radio channel', () => mode.game.voice.select(player, id), undefined);
}

export const radioAccess = (world: VoiceWorld): RadioAccess =>
  communicationInForce(world).settings.radioAccess;

export function heldControls(world: VoiceWorld, raw: DeviceState): HeldControls {
  const { player, preferences } = world;
  return {
    talk: readActions(interfaceProfile(world), raw, preferences).values.voice === true,
    fire: !!player && readActions(profileFor(player), raw, preferences).values.fire === true,
  };
}
