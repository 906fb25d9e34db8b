import { runAll } from '#core/disposal.ts';
import { disposeModel } from '../characters/characterModel.ts';
import type { CharacterState } from '../characters/characterState.ts';
import { detachFromBoat } from '../characters/movement/boats.ts';

/** Releases everything a character holds, starting with its seat so that others can take it. */
export function disposeCharacter(person: CharacterState): void {
  const { world } = person;
  const runGuarded = (callback: () => void): void =>
    world.guard.run('The removal of a character', callback, undefined);
  runAll([
    () => person.vehicle?.removeOccupant(person),
    () => detachFromBoat(person),
    () => runGuarded(() => world.mode?._runtime?.forget(person)),
    () => runGuarded(() => world.events.emit('actorRemoved', { actor: person })),
    () => runGuarded(() => person.brain?.release()),
    () => disposeModel(person.model),
    () => person.ragdoll?.dispose(),
    () => forgetAttackers(person),
    () => releaseModel(person),
  ]);
}

/** Its victims may still refer to the character, which must not keep its meshes in memory. */
function releaseModel(person: CharacterState): void {
  person.model = { group: person.world.presentation.node(), setHeld() {} };
  person.ragdoll = undefined;
}

/** Otherwise every victim would keep its killer in memory, and so on back to the start of the round. */
function forgetAttackers(person: CharacterState): void {
  person.lastAttacker = undefined;
  person.damagedBy?.clear();
  person.provokedBy?.clear();
  person.grudges.clear();
}
