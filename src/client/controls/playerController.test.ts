import { beforeEach, expect, it, test, vi } from 'vitest';
import { newVehicle } from '#content/projects/vehicles/newVehicle.ts';
import { V } from '#core/vector.ts';
import { PackageManager } from '#game/packages/packageManager.ts';
import { SmallWorld } from '#game/world/testing/smallWorld.ts';
import { PerspectiveCamera } from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { ControlRegistry } from '#simulation/controls/controlRegistry.ts';
import type { VehicleLookContext } from '#simulation/controls/vehicleController.ts';
import { makeItem } from '#simulation/inventory/item.ts';
import { testDoor } from '#simulation/testing/testDoor.ts';
import type { Vehicle } from '#simulation/vehicles/base/vehicle.ts';
import { InputState } from '../input/inputState.ts';
import { clientValues } from '../settings/clientPreferences.ts';
import { PlayerController } from './playerController.ts';
import type { PlayerWorld } from './playerWorld.ts';

class ShownWorld extends SmallWorld implements PlayerWorld {
  preferences = clientValues();
  view: PlayerWorld['view'];
}

let world: ShownWorld;
let player: Character;
let input: InputState;
let controller: PlayerController;
beforeEach(() => {
  world = new ShownWorld();
  world.state = 'play';
  player = world.character();
  input = new InputState();
  controller = new PlayerController(player, world, input);
  world.controllers = [controller as PlayerController<Character>];
});

/** Runs one frame in which these keys are pressed. */
const frame = (...codes: string[]): void => {
  for (const code of codes) {
    input.down.add(code);
    input.pressed.add(code);
  }
  world.simulate(1 / 60);
  input.endFrame();
  expect(world.problems).toEqual([]);
};

test('keys walk, and letting go of them stops', () => {
  frame('KeyW', 'ShiftLeft');
  world.pass(1);
  expect(player.pos.z).toBeLessThan(-4);
  expect(player.sprinting).toBe(true);
  input.onReset = () => {
    throw new Error('the microphone is gone');
  };
  expect(() => input.reset()).toThrow('the microphone is gone');
  const { z } = player.pos;
  world.pass(0.5);
  expect(player.pos.z).toBe(z);
});

test('the jump key stands a prone player up', () => {
  frame('KeyP');
  world.pass(1);
  expect(player.stance).toBe('prone');
  frame('Space');
  expect(player.state).toBe('ground');
  world.pass(1);
  expect(player.stance).toBe('stand');
  frame('Space');
  expect(player.state).toBe('air');
});

test.each(['in deep water', 'on a slope'])('the prone key, pressed %s, lays nobody down later', (where) => {
  const swims = where === 'in deep water';
  world.waveHeight = () => (swims ? 2 : -Infinity);
  world.map.heightAt = (_, z) => (swims ? 0 : z);
  frame();
  frame('KeyP');
  world.waveHeight = () => -Infinity;
  world.map.heightAt = () => 0;
  frame();
  world.pass(1);
  expect([player.state, player.stance]).toEqual(['ground', 'stand']);
  frame('KeyP');
  world.pass(1);
  expect(player.stance).toBe('prone');
});

it.each([
  ['at the hip', 0, 0.22],
  ['through the sights', 1, 0.11],
])('100 pixels of the mouse turn the view %s', (_, aimT, turn) => {
  const sight = { ...makeItem('rifle') };
  player.heldOverride = { ...sight, def: { ...sight.def, aimFov: 36 } as typeof sight.def };
  player.aimT = aimT;
  input.mouseDX = 100;
  input.mouseDY = -1e9;
  controller.update();
  expect(player.yaw).toBeCloseTo(-turn, 10);
  expect(player.pitch).toBe(1.45);
  const look = vi.fn();
  world.view = { look };
  controller.update();
  expect(look).toHaveBeenCalledWith(player, 100, -1e9, expect.closeTo(turn / 100, 10));
});

test('nothing turns or moves behind a screen with a cursor', () => {
  input.ui = true;
  input.mouseDX = 100;
  frame('KeyW');
  expect([player.yaw, player.input.moveY]).toEqual([0, 0]);
  // A screen may let the keyboard through to the game.
  input.screenCapture = { cursor: true } as never;
  input.mouseDX = 100;
  frame('KeyW');
  expect([player.yaw, player.input.moveY]).toEqual([0, 1]);
});

test('the interact key opens the door that is offered', () => {
  player.placeOnGround({ x: 0, y: 0, z: 2 });
  const door = world.doors.create(testDoor());
  frame();
  expect(controller.interaction?.label).toBe('Open door');
  frame('KeyF');
  expect(door.target).toBe(1);
  expect(controller.interaction?.label).toBe('Close door');
  world.state = 'over';
  frame();
  expect(controller.interaction).toBeUndefined();
});

test('the highest of several pressed slots is equipped', () => {
  player.inv.add(makeItem('rifle'));
  player.inv.add(makeItem('revolver'));
  frame('Digit1', 'Digit3');
  expect(player.item.id).toBe('revolver');
  input.wheel = 1;
  frame();
  expect(player.item.id).toBe('rock');
  input.screenCapture = { cursor: true, actions: true } as never;
  frame('Digit3');
  expect(player.item.id).toBe('rock');
});

test('a click just before the gun is ready again fires it once', () => {
  player.heldOverride = makeItem('glock');
  for (const seconds of [0.2, 1]) {
    input.clicked = true;
    frame();
    world.pass(seconds);
  }
  expect(player.item.ammo).toBe(13);
});

test('the gravity tool uses wheel, mouse and reload key for what it holds', () => {
  player.reload = vi.fn();
  player.attack = vi.fn();
  player.creatorMode = 'manipulate';
  player.heldOverride = makeItem('creatorTool');
  input.wheel = -3;
  input.mouseDX = 7;
  input.clicked = true;
  frame('KeyR');
  expect(player.input).toMatchObject({ useTool: true, fire: false, toolWheel: -1, toolRotate: [7, 0] });
  expect(player.yaw).toBe(0);
  expect(player.reload).not.toHaveBeenCalled();
  expect(player.attack).not.toHaveBeenCalled();
});

test('changing the input profile resets held state', () => {
  frame('KeyP');
  expect(player.input.prone).toBe(true);
  controller.clearInput();
  frame();
  expect(player.input.prone).toBe(false);
});

test('in a vehicle, the keys drive, a short click fires once, and screens release the controls', () => {
  const tank = world.tank(4, 0);
  const shots = vi.fn();
  world.events.on('vehicleShot', shots);
  frame('KeyF');
  player.yaw = Math.PI;
  input.down.clear();
  input.clicked = true;
  input.mouseDY = -5000;
  frame('KeyW');
  expect([player.input.moveY, player.pitch, controller.interaction?.label]).toEqual([1, 1.4, 'Get out']);
  frame();
  expect([shots.mock.calls.length, player.input.fire, tank.speedF > 0]).toEqual([1, false, true]);
  input.ui = true;
  frame('KeyF');
  expect([player.input.moveY, player.inVehicle]).toEqual([0, true]);
});

test('an armoured car that turns takes the view of its driver along, but not the aim of its gunner', () => {
  const type = world.vehicleDefinitions.define('test', 'test.apc', newVehicle('apc').definition);
  const car = world.addVehicle(type, 'neutral', 0xffffff, new V()) as Vehicle;
  car.enter(player);
  const turn = (): number => {
    frame();
    const { yaw } = player;
    car.heading += 0.3;
    frame();
    return player.yaw - yaw;
  };
  expect(turn()).toBeCloseTo(0.3);
  input.ui = true;
  expect(turn()).toBeCloseTo(0.3);
  input.ui = false;
  car.switchSeat(player);
  expect(turn()).toBe(0);

  car.exit(player);
  expect(turn()).toBe(0);
  car.enter(player);
  frame();
  expect(player.yaw).toBe(car.heading + Math.PI);

  const controls = new ControlRegistry();
  const steersByView = { apiVersion: 1, step() {} } as const;
  controls.define('vehicles', 'hovercraft', steersByView, 'test');
  world.packages = Object.assign(new PackageManager(world), { controls });
  car.vehicleController = 'hovercraft';
  expect(turn()).toBe(0);
});

test('guns aim past what stands between the camera and the vehicle', () => {
  const camera = new PerspectiveCamera();
  camera.position.set(0, 1, 11);
  Object.assign(world.presentation, { stage: { camera } });
  world.character(0, 7);
  world.tank().enter(player);
  controller.update();
  expect(player.aimPoint?.z).toBeLessThan(-10);
});

test("a look law's bad result is logged and ignored, its context expires, and the driver can get out", () => {
  const controls = new ControlRegistry();
  let kept: VehicleLookContext | undefined;
  const look = (context: VehicleLookContext) => {
    kept = context;
    return { yaw: Number.NaN, pitch: 1 };
  };
  controls.define('vehicles', 'dizzy', { apiVersion: 1, step() {}, look }, 'test');
  world.packages = Object.assign(new PackageManager(world), { controls });
  Object.assign(world.tank(), { vehicleController: 'dizzy' }).enter(player);
  controller.update();
  expect(world.problems.splice(0)).toEqual([
    expect.stringContaining('Vehicle look must return finite yaw/pitch'),
  ]);
  expect([player.yaw, player.pitch]).toEqual([0, 0]);
  expect(() => kept?.driver).toThrow('Vehicle look context expired');
  frame('KeyF');
  expect(player.inVehicle).toBe(false);
});
