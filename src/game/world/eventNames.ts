import { nearestName } from '#core/nearestName.ts';
import type { WorldEvents } from './worldEvents.ts';

const EVENTS: Readonly<Record<keyof WorldEvents, true>> = {
  actorRemoved: true,
  cash: true,
  chat: true,
  chatError: true,
  corpseRemoved: true,
  deathContinued: true,
  died: true,
  doorChanged: true,
  effect: true,
  explosion: true,
  hitConfirm: true,
  hurt: true,
  lostSight: true,
  meleeHit: true,
  objectChanged: true,
  objectUsed: true,
  participantJoined: true,
  participantLeft: true,
  playerSpawned: true,
  possessed: true,
  screen: true,
  'script.valueChanged': true,
  shot: true,
  simulationStep: true,
  spotted: true,
  swing: true,
  thrown: true,
  vehicleShot: true,
};

export const EVENT_NAMES = Object.keys(EVENTS);

/** Throws if package code listens to an event that can't happen. Those of packages have a dot: "law.arrest". */
export function checkSubscription(name: string, handler: unknown): void {
  if (typeof handler !== 'function') throw new Error(`A listener of "${name}" must be a function`);
  if (Object.hasOwn(EVENTS, name) || String(name).includes('.')) return;
  const meant = nearestName(String(name), EVENT_NAMES);
  const hint = meant === undefined ? '' : ` Did you mean "${meant}"?`;
  throw new Error(`There is no event "${name}".${hint} The events are: ${EVENT_NAMES.join(', ')}`);
}
