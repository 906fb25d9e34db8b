import { runAll } from '#core/disposal.ts';
import { detachFromBoat } from './boats.ts';
import { freeModel } from './drawnBody.ts';
import type { Person } from './person.ts';

/** Takes somebody out of play: off their seat first, so that others can take it. */
export function disposeCharacter(person: Person): void {
  const { world } = person;
  const tellGuests = (what: () => void): void =>
    world.guard.run('The removal of a character', what, undefined);
  runAll([
    () => person.vehicle?.removeOccupant(person),
    () => detachFromBoat(person),
    () => tellGuests(() => world.mode?._runtime?.forget(person)),
    () => tellGuests(() => world.events.emit('actorRemoved', { actor: person })),
    () => tellGuests(() => person.brain?.release()),
    () => freeModel(person.model),
    () => person.ragdoll?.dispose(),
  ]);
}
