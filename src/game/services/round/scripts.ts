import type { ScriptGroup } from '#game/scripts/resourceGroup.ts';
import type { ScriptResources } from '#game/scripts/scriptResources.ts';
import type { Participant } from '#game/world/participant.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { ObjectHandle } from '#simulation/objects/state/objectRecord.ts';
import { isCraft } from '../isCraft.ts';
import type { ServiceContext } from '../serviceContext.ts';
import { removeVehicle } from '../world/removeVehicle.ts';

/** Resource groups and deferred callbacks. */
export interface ScriptServices {
  readonly resources: {
    /** Creates a group of timers, values, listeners and entities that are disposed together. */
    create(label?: string): ScriptGroup;
  };
  /** Defers a callback to the end of the step. */
  defer(callback: () => void): void;
}

/** Connects the script runtime to the round, and exposes it to the mode. */
export function scriptServices(context: ServiceContext, scripts: ScriptResources): ScriptServices {
  const { world, active, actor, vehicle, handles } = context;
  scripts.configure({
    resolve(value) {
      active();
      const entity = handles.resolve(value);
      if (world.participants.includes(entity as Participant)) return entity as Participant;
      if (world.objects.has(entity as ObjectHandle)) return entity as ObjectHandle;
      return world.hasCharacter(entity as Character) ? actor(entity) : vehicle(entity);
    },
    reference: (entity) => (world.hasCharacter(entity) ? handles.reference(entity) : undefined),
    remove(entity) {
      if (world.objects.has(entity as ObjectHandle)) world.objects.remove(entity as ObjectHandle);
      else if (world.hasCharacter(entity)) world.removeCharacter(entity as Character);
      else if (isCraft(world, entity)) removeVehicle(world, entity);
    },
  });
  return {
    resources: Object.freeze<ScriptServices['resources']>({ create: (label) => scripts.create(label) }),
    defer: (callback) => scripts.defer(callback),
  };
}
