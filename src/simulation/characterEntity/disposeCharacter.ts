import { runAll } from '#core/disposal.ts';
import { disposeModel } from '../characters/characterModel.ts';
import type { CharacterState } from '../characters/characterState.ts';
import { detachFromBoat } from '../characters/movement/boats.ts';
import { clearMemories } from './memories.ts';

/** Releases everything a character holds, starting with its seat so that others can take it. */
export function disposeCharacter(character: CharacterState): void {
  const { world } = character;
  const runGuarded = (callback: () => void): void =>
    world.guard.run('The removal of a character', callback, undefined);
  runAll([
    () => character.vehicle?.removeOccupant(character),
    () => detachFromBoat(character),
    () => runGuarded(() => world.mode?._runtime?.forget(character)),
    () => runGuarded(() => world.events.emit('actorRemoved', { actor: character })),
    () => runGuarded(() => character.brain?.release()),
    () => disposeModel(character.model),
    () => character.ragdoll?.dispose(),
    () => clearMemories(character),
    () => releaseModel(character),
  ]);
}

/** Its victims may still refer to the character, which must not keep its meshes in memory. */
function releaseModel(character: CharacterState): void {
  character.model = { group: character.world.presentation.node(), setHeld() {} };
  character.ragdoll = undefined;
}
