import type { RadioAccess } from '../chat/communicationSettings.ts';

export interface RadioChannel {
  readonly id: string;
  readonly label: string;
  /** The only side that has it. */
  readonly team?: string;
}

/** What somebody hears and says over the air, and how. */
export interface VoiceState {
  readonly enabled: boolean;
  /** Metres that a voice carries. */
  readonly range: number;
  readonly channels: readonly RadioChannel[];
  /** The id of the channel that they speak on; empty without one. */
  readonly channel: string;
  /** Whether they have a radio. */
  readonly radio: boolean;
  readonly muted: boolean;
}

interface Item {
  readonly def: object;
}

/** Whoever may have a radio in hand. */
export interface RadioUser {
  readonly alive: boolean;
  readonly inVehicle?: boolean;
  readonly state?: string;
  readonly item?: Item | undefined;
}

export const isRadio = (item: Item | undefined): boolean =>
  item !== undefined && 'tool' in item.def && item.def.tool === 'radio';

/** Hands are full at a wheel, at an oar and on a bench. */
export const isSeated = ({ inVehicle, state }: RadioUser): boolean => inVehicle === true || state === 'seat';

export interface RadioContext {
  readonly player?: RadioUser | undefined;
  readonly voiceState?: Pick<VoiceState, 'enabled' | 'channels' | 'radio'> | undefined;
  readonly access?: RadioAccess;
}

/** Whether a player may choose a radio channel now. */
export function radioContext({ player, voiceState, access = 'equipped' }: RadioContext): boolean {
  if (!player?.alive || isSeated(player)) return false;
  if (!voiceState?.enabled || voiceState.channels.length === 0) return false;
  if (access === 'always') return true;
  return isRadio(player.item) || (access === 'carried' && voiceState.radio);
}
