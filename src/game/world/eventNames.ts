import { reportMistake } from '#content/packages/reportMistake.ts';
import { nearestName } from '#core/nearestName.ts';
import type { WireEvent } from '#session/protocol/messages.ts';
import type { WorldEvents } from './worldEvents.ts';

/** What a server sends its players for an event: a wire event, or a message of its own. */
export type Forwarding = WireEvent['e'] | 'chat' | 'screen';

/** What each event is sent as. Null if players don't learn of it, or only by the state that it changes. */
export const EVENTS = {
  actorRemoved: null,
  cash: 'cash',
  chat: 'chat',
  chatError: null,
  corpseRemoved: null,
  deathContinued: null,
  died: 'died',
  doorChanged: null,
  effect: 'fx',
  explosion: 'boom',
  hitConfirm: 'hit',
  hurt: 'hurt',
  lostSight: null,
  meleeHit: null,
  objectChanged: null,
  objectUsed: null,
  participantJoined: null,
  participantLeft: null,
  playerSpawned: null,
  possessed: null,
  screen: 'screen',
  'script.valueChanged': null,
  shot: 'shot',
  simulationStep: null,
  spotted: null,
  swing: null,
  thrown: null,
  vehicleShot: 'vshot',
} as const satisfies Readonly<Record<keyof WorldEvents, Forwarding | null>>;

/** What a player's window can listen to, alone and on a server. */
export type WindowEvents = Pick<
  WorldEvents,
  'cash' | 'chat' | 'died' | 'explosion' | 'hitConfirm' | 'screen' | 'shot' | 'vehicleShot'
>;

const EVENT_NAMES = Object.keys(EVENTS);

/**
 * Throws without a handler, and reports a misspelt name. Others are a package's own events, such as "law.arrest", or those
 * that a mode emits on its world.
 */
export function checkSubscription(name: string, handler: unknown): void {
  if (typeof handler !== 'function') throw new Error(`A listener of "${name}" must be a function`);
  if (Object.hasOwn(EVENTS, name) || String(name).includes('.')) return;
  const meant = nearestName(String(name), EVENT_NAMES);
  if (meant !== undefined) reportMistake(`The game has no event "${name}"; did you mean "${meant}"?`);
}
