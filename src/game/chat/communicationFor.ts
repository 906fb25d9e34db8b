import { type CommunicationSettings, communicationSettings } from '#session/chat/communicationSettings.ts';
import type { ModeRules } from '../world/modeClass.ts';
import type { ChatHooks } from './chatForWorld.ts';

interface TalkingWorld {
  readonly modeClass?: Pick<ModeRules, 'communication'> | undefined;
  readonly mode?: Partial<Pick<ChatHooks, 'options'>> | undefined;
}

/** How people talk in the running round: as its mode has it, and on top of that whoever started it. */
export const communicationFor = ({ modeClass, mode }: TalkingWorld): CommunicationSettings =>
  communicationSettings(modeClass?.communication, mode?.options?.communication);
