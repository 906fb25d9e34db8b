import { type CommunicationSettings, communicationSettings } from '#session/chat/communicationSettings.ts';
import type { ModeRules } from '../rounds/modeClass.ts';
import type { ChatHooks } from './chatForWorld.ts';

interface CommunicationWorld {
  readonly modeClass?: Pick<ModeRules, 'communication'> | undefined;
  readonly mode?: Partial<Pick<ChatHooks, 'options'>> | undefined;
}

/** The round's communication settings: the mode's, overridden by the round options. */
export const communicationFor = ({ modeClass, mode }: CommunicationWorld): CommunicationSettings =>
  communicationSettings(modeClass?.communication, mode?.options?.communication);
