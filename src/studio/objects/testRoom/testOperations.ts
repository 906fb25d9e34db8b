// Sets up and tries an object through the services that gameplay uses.
import type { AuthoredObject } from '#content/definitions/objects/objectDefinition.ts';
import { componentsInput, objectTestPlan } from '#content/projects/objects/objectTestPlan.ts';
import { assert } from '#core/checks.ts';
import { V, type Vector3Tuple } from '#core/vector.ts';
import type { ModeServices } from '#game/services/modeServices.ts';
import type { World } from '#game/world/world.ts';
import type { ObjectHandle } from '#simulation/objects/state/objectRecord.ts';

/** The height of the test room's floor. */
export const GROUND_METRES = 2;
export const TEST_DAMAGE = 25;
export const TEST_LIFT_METRES = 2;
const COMPANION_METRES = 1.5;
const MAX_HANGING_METRES = 0.5;
const IMPACT_RUN_UP_METRES = 4;
const TEST_GUN = 'rifle';
const TEST_AMMO = { magazine: 30, reserve: 90 };

/** A world with a running round. */
export type RoomWorld = World & { readonly mode: { readonly game: ModeServices } };

export type RoomSetup = ReturnType<typeof setupObjectTestRoom>;

/** Places an object of a registered type, and the companion of its test plan. */
export function setupObjectTestRoom(
  { objects }: ModeServices,
  type: string,
  definition: AuthoredObject,
  { ground = GROUND_METRES } = {},
) {
  const plan = objectTestPlan(definition);
  const { size, physics, components } = definition;
  const standing = size[1] / 2 + 0.02;
  // Small things that don't fall, like a switch, hang in reach.
  const stands = components?.door || (size[1] > MAX_HANGING_METRES && physics?.mode !== 'dynamic');
  const height = stands ? standing : Math.max(1, standing);
  const object = objects.create(type, { position: [0, ground + height, 0] });
  const beside = (id: string, x: number) => objects.create(id, { position: [x, ground + 1, 0] });
  const testSwitch = plan.companion === 'switch' ? beside('engine.button', -COMPANION_METRES) : null;
  const testLamp = plan.companion === 'lamp' ? beside('engine.lamp', COMPANION_METRES) : null;
  // Both start alike. Otherwise the first use of the switch would seem to do nothing.
  const { on } = objects.inspect(object);
  if (testSwitch) {
    objects.signal(testSwitch, 'power', on);
    objects.connect(testSwitch, object, componentsInput(definition));
  }
  if (testLamp) {
    objects.freeze(testLamp);
    objects.signal(testLamp, 'power', on);
    objects.connect(object, testLamp, 'power');
  }
  return { object, testSwitch, testLamp, plan };
}

export function giveTestRifle({ player, mode }: RoomWorld): void {
  if (player && player.item.id !== TEST_GUN) mode.game.equipment.give(player, TEST_GUN, TEST_AMMO);
}

/** The room has no reload key and no ammunition to pick up, so an empty magazine refills at once. */
export function refillTestRifle({ player }: RoomWorld): void {
  if (player?.item.id === TEST_GUN && player.item.ammo === 0) player.item.ammo = TEST_AMMO.magazine;
}

/** Fires the player's rifle at the object. Returns false while the gun isn't ready. */
export function fireObjectTestShot(world: RoomWorld, handle: ObjectHandle): boolean {
  const { objects, combat } = world.mode.game;
  const { player } = world;
  const target = new V(...objects.inspect(handle).position);
  assert(player, 'The test room has no player');
  giveTestRifle(world);
  const direction = target.clone().sub(player.eyeWorld(new V())).normalize();
  return combat.fireWeapon(player, { target, direction });
}

/** Throws a crate at the object; `speed` is in metres per second. The crate stays in the room. */
export function launchObjectImpact(world: RoomWorld, handle: ObjectHandle, speed = 14): ObjectHandle {
  const { objects } = world.mode.game;
  assert(world.physics, 'Real collision testing needs physics enabled');
  const [x, y, z] = objects.inspect(handle).position;
  const weight = objects.create('engine.crate', { position: [x, y, z + IMPACT_RUN_UP_METRES] });
  // The mode services give no access to rigid bodies.
  const { body } = world.objects.require(weight);
  assert(body, 'Impact weight has no physics body');
  body.setLinvel({ x: 0, y: 0, z: -speed }, true);
  body.enableCcd(true);
  return weight;
}

export function damageTestObject({ objects }: ModeServices, handle: ObjectHandle, amount = TEST_DAMAGE) {
  objects.damage(handle, amount);
  const destroyed = !objects.has(handle);
  return { destroyed, health: destroyed ? 0 : objects.inspect(handle).health };
}

/** Lifts, tilts and releases a movable object. Returns its new position. */
export function dropTestObject(
  { objects }: ModeServices,
  handle: ObjectHandle,
  lift = TEST_LIFT_METRES,
): Vector3Tuple {
  const { definition, position, rotation } = objects.inspect(handle);
  assert(definition.physics.mode === 'dynamic', 'Set Physics to Movable with physics first');
  const lifted: Vector3Tuple = [position[0], position[1] + lift, position[2]];
  objects.transform(handle, { position: lifted, rotation: [0.3, rotation[1], 0.2] });
  objects.freeze(handle, false);
  return lifted;
}
