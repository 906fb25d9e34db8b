import { reasonOf } from '#core/reasonOf.ts';
import {
  COMMUNICATION_DEFAULTS,
  type CommunicationSettings,
  communicationSettings,
} from '#session/chat/communicationSettings.ts';
import type { ModeRules } from '../rounds/modeClass.ts';
import type { ChatHooks } from './chatForWorld.ts';

type Source = Partial<CommunicationSettings> | undefined;

interface CommunicationWorld {
  readonly modeClass?: Pick<ModeRules, 'communication'> | undefined;
  readonly mode?: Partial<Pick<ChatHooks, 'options'>> | undefined;
}

export interface ResolvedCommunication {
  /** The defaults if the sources are invalid. */
  readonly settings: CommunicationSettings;
  /** Why the sources are invalid. The window and the server each report it once. */
  readonly problem?: string;
}

/** The last result of each world, with copies of its sources. Voice chat asks for it in every frame. */
const cache = new WeakMap<
  CommunicationWorld,
  { base: Source; override: Source; result: ResolvedCommunication }
>();

/** By value, since each status of a server brings a new object. */
const isSame = (a: Source, b: Source): boolean =>
  Object.is(a?.textDefault, b?.textDefault) && Object.is(a?.radioAccess, b?.radioAccess);

/** The mode's communication settings, overridden by the round's options or a server's. Merged once per change. */
export function communicationFor(
  world: CommunicationWorld,
  override: Source = world.mode?.options?.communication,
): ResolvedCommunication {
  const base = world.modeClass?.communication;
  const cached = cache.get(world);
  if (cached && isSame(cached.base, base) && isSame(cached.override, override)) return cached.result;

  const result = merge(base, override);
  cache.set(world, { base: { ...base }, override: { ...override }, result });
  return result;
}

function merge(base: Source, override: Source): ResolvedCommunication {
  try {
    return { settings: communicationSettings(base, override) };
  } catch (failure) {
    return { settings: COMMUNICATION_DEFAULTS, problem: reasonOf(failure) };
  }
}
