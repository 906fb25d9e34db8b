// The signals sent over object links, and which objects can be linked.
import type { ObjectDefinition } from './objectDefinition.ts';

/** What a link does to its target: the first four set its powered state, the last two are pulses. */
const SIGNAL_INPUTS = ['on', 'off', 'toggle', 'power', 'activate', 'deactivate'] as const;
export type SignalInput = (typeof SIGNAL_INPUTS)[number];
export type PulseInput = Extract<SignalInput, 'activate' | 'deactivate'>;

export const isSignalInput = (value: unknown): value is SignalInput =>
  (SIGNAL_INPUTS as readonly unknown[]).includes(value);

export const isPulse = (input: unknown): input is PulseInput =>
  input === 'activate' || input === 'deactivate';

export type Linked = Pick<ObjectDefinition, 'components' | 'behavior' | 'label'>;

/** Whether the object can be the source of a link. */
export const hasOutput = ({ components, behavior }: Linked): boolean =>
  !!(components.switch || components.trigger || components.interaction || behavior);

/** Whether the object can be powered. */
export const takesPower = ({ components }: Linked): boolean =>
  !!(components.switch || components.light || components.door);

export const hasInput = (definition: Linked): boolean => takesPower(definition) || !!definition.behavior;
