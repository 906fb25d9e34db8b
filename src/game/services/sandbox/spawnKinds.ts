// How each kind of spawn entry is created and removed.
import { assemblyBounds } from '#content/documents/assemblyBounds.ts';
import { assert } from '#core/checks.ts';
import { nearestQuarterTurn } from '#core/math.ts';
import { V } from '#core/vector.ts';
import type { SpawnEntry, SpawnKind } from '#game/sandbox/catalog/spawnEntry.ts';
import { standingOf } from '#game/sandbox/tools/buildingPieces.ts';
import { entryTilt } from '#game/sandbox/tools/groundTilt.ts';
import { liftCovered } from '#game/sandbox/tools/liftThings.ts';
import { yawAt } from '#game/sandbox/tools/placement.ts';
import type { Participant } from '#game/world/participant.ts';
import type { World } from '#game/world/world.ts';
import { Quaternion } from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Pile } from '#simulation/inventory/pickups/pile.ts';
import { type RestoredAssembly, restoreAssembly } from '#simulation/objects/assemblies/restoreAssembly.ts';
import type { ObjectHandle } from '#simulation/objects/state/objectRecord.ts';
import { quaternionToEuler } from '#simulation/objects/state/pose.ts';
import type { PropRecord } from '#simulation/physics/physicsState.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import type { Boat } from '#simulation/vehicles/boat/boat.ts';
import type { GearRules } from '../characters/gear.ts';
import { removeVehicle } from '../world/removeVehicle.ts';

/** Metres above the ground at which things are created. */
const LIFT = { object: 0.02, item: 0.25, vehicle: 0.15 };
const UP = new V(0, 1, 0);
const BOAT_COLORS = Object.freeze({ wood: 0x886344, trim: 0x484039 });

interface SpawnPlacement {
  readonly participant: Participant;
  readonly creator: Character;
  readonly at: V;
}

/** Creates anything but an NPC, facing the way its creator looks. Returns undefined for an unknown kind. */
export function createThing(
  world: World,
  entry: SpawnEntry,
  { participant: { id: owner }, creator, at }: SpawnPlacement,
): object | undefined {
  const { kind, content, label } = entry;
  const { objects, physics, pickups } = world;
  const { x, y, z } = at;
  const yaw = creator.worldYaw() + Math.PI;
  const tilt = entryTilt(world, entry, at);
  const liftLoose = (object: ObjectHandle): void => {
    // Its rules may have removed it at once.
    if (objects.has(object)) liftCovered(world, objects.require(object));
  };
  switch (kind) {
    case 'object': {
      const definition = world.objectDefinitions.get(content);
      const isFree = standingOf(definition) === 'free';
      const middle = new V(0, definition.size[1] / 2 + (isFree ? LIFT.object : 0), 0);
      const turn = new Quaternion().setFromAxisAngle(UP, yawAt(world, creator, definition, at));
      const object = objects.create(definition, {
        position: middle.applyQuaternion(tilt).add(at).toArray(),
        rotation: quaternionToEuler(tilt.multiply(turn), [0, 0, 0]),
        owner,
      });
      liftLoose(object);
      return object;
    }
    case 'assembly': {
      const assembly = world.assemblyDefinitions.get(content);
      // Building pieces can only be continued along the world's axes.
      const isBuilding = assembly.parts.some((part) => standingOf(part.definition) === 'piece');
      const origin = new V(0, LIFT.object - assemblyBounds(assembly).min[1], 0);
      const restored = restoreAssembly(objects, assembly, {
        position: origin.applyQuaternion(tilt).add(at).toArray(),
        tilt,
        yaw: isBuilding ? nearestQuarterTurn(yaw) : yaw,
        owner,
      });
      restored.objects.forEach(liftLoose);
      return restored;
    }
    case 'prop':
      assert(physics, 'Physics is unavailable');
      return tiltProp(physics.addProp(content, at, yaw), at, tilt);
    case 'item': {
      const ask = () => (world.mode as GearRules).allowItem?.(creator, content, { action: 'spawn' });
      assert(
        world.guard.run('The mode hook allowItem', ask, false) !== false,
        `${label} isn't available in this mode`,
      );
      return pickups.spawnItems(pickups.bundle(content), new V(x, y + LIFT.item, z), {
        vel: physics && new V(),
      });
    }
    case 'vehicle':
      return world.addVehicle(content, creator.team, creator.shirt, new V(x, y + LIFT.vehicle, z), yaw);
    case 'boat':
      return world.addBoat(content, BOAT_COLORS, x, z, yaw);
    default:
      kind satisfies 'npc';
      return undefined;
  }
}

function tiltProp(prop: PropRecord, at: V, tilt: Quaternion): PropRecord {
  const { body } = prop;
  const { x, y, z, w } = body.rotation();
  body.setTranslation(new V().copy(body.translation()).sub(at).applyQuaternion(tilt).add(at), true);
  body.setRotation(tilt.multiply(new Quaternion(x, y, z, w)), true);
  return prop;
}

/** Removes whatever is left of a spawned thing. */
export function removeThing(world: World, kind: SpawnKind, thing: object): void {
  switch (kind) {
    case 'npc':
      world.removeCharacter(thing as Character);
      break;
    case 'object':
    case 'assembly':
      for (const handle of partsOf(kind, thing)) {
        if (world.objects.has(handle as ObjectHandle)) world.objects.remove(handle as ObjectHandle);
      }
      break;
    case 'prop':
      world.physics?.removeProp(thing as PropRecord);
      break;
    case 'item':
      world.pickups.take(thing as Pile);
      break;
    case 'vehicle':
    case 'boat':
      removeVehicle(world, thing as Vehicle | Boat);
      break;
    default:
      kind satisfies never;
      (thing as { dispose?(): void }).dispose?.();
  }
}

/** The objects of an assembly; any other thing is its only part. */
export const partsOf = (kind: string, thing: object): readonly object[] =>
  kind === 'assembly' ? (thing as RestoredAssembly).objects : [thing];
