import type { RadioAccess } from '../chat/communicationSettings.ts';

export interface RadioChannel {
  readonly id: string;
  readonly label: string;
  /** Restricts the channel to this team. */
  readonly team?: string;
}

/** An actor's voice chat state. */
export interface VoiceState {
  readonly enabled: boolean;
  /** Proximity voice range in metres. */
  readonly range: number;
  readonly channels: readonly RadioChannel[];
  /** Id of the selected radio channel; empty if there is none. */
  readonly channel: string;
  /** Whether the actor has a radio. */
  readonly radio: boolean;
  readonly muted: boolean;
}

interface Item {
  readonly def: object;
}

/** A character that may be holding a radio. */
export interface RadioUser {
  readonly alive: boolean;
  /** Can't operate a radio. */
  readonly seated: boolean;
  readonly item?: Item | undefined;
}

export const isRadio = (item: Item | undefined): boolean =>
  item !== undefined && 'tool' in item.def && item.def.tool === 'radio';

export interface RadioContext {
  readonly player?: RadioUser | undefined;
  readonly voiceState?: Pick<VoiceState, 'enabled' | 'channels' | 'radio'> | undefined;
  readonly access?: RadioAccess;
}

/** Whether the player can currently select a radio channel. */
export function radioContext({ player, voiceState, access = 'equipped' }: RadioContext): boolean {
  if (!player?.alive || player.seated) return false;
  if (!voiceState?.enabled || voiceState.channels.length === 0) return false;
  if (access === 'always') return true;
  return isRadio(player.item) || (access === 'carried' && voiceState.radio);
}
