import { expect, it } from 'vitest';
import { V } from '#core/vector.ts';
import { openGround } from '../testing/openGround.ts';
import type { ProvingGround } from '../testing/provingGround.ts';

const BLOCK_HEIGHT = 1.5;

async function openParked(type: string, height = 0) {
  const world = await openGround();
  const { physics } = world;
  if (!physics) throw new Error('Physics did not start');
  const { R, rw } = physics;
  // Such as a frozen prop, or an object of the Studio.
  const block = rw.createRigidBody(R.RigidBodyDesc.fixed().setTranslation(0, height - BLOCK_HEIGHT / 2, 0));
  rw.createCollider(R.ColliderDesc.cuboid(6, BLOCK_HEIGHT / 2, 10), block);
  const vehicle = world.spawn(type, 0, height);
  world.pass(4);
  expect(vehicle.physicsBody?.isSleeping()).toBe(true);
  expect(vehicle.pos.y).toBeCloseTo(height, 1);
  return { world, physics, vehicle, block };
}

it.each(['test.car', 'heli', 'tank'])(
  'a parked %s comes down when what it stands on goes away',
  async (type) => {
    const { world, physics, vehicle, block } = await openParked(type, BLOCK_HEIGHT);
    if (type === 'tank') block.setTranslation(new V(50, 0, 0), true);
    else physics.rw.removeRigidBody(block);
    world.pass(4);
    expect(vehicle.pos.y).toBeCloseTo(0, 1);
  },
);

it.each([
  ['its driver starts', (world: ProvingGround) => world.crew(world.vehicles[0]!, { moveY: 1 })],
  ['a tank hits it', (world: ProvingGround) => world.crew(world.spawn('tank', 0, 0, -8), { moveY: 1 })],
  ['a bomb goes off', ({ physics }: ProvingGround) => physics?.blast(new V(0, 0, -3), 8, 20_000)],
])('a parked car moves when %s', async (_name, act) => {
  const { world, vehicle } = await openParked('test.car');
  act(world);
  world.pass(3);
  expect(vehicle.pos.z).toBeGreaterThan(0.5);
});

/** Passes some seconds, in which the vehicle has to stay on the ground. */
function passOnGround(world: ProvingGround, seconds: number, everyStep = () => {}): void {
  for (let step = 0; step < seconds * 60; step++) {
    everyStep();
    world.pass(1 / 60);
    expect(world.vehicles[0]?.physicsBody?.translation().y).toBeGreaterThan(-0.05);
  }
}

it.each(['test.car', 'heli'])('a tank can stand against a parked %s, and then push it', async (type) => {
  const { world, vehicle } = await openParked(type);
  const tank = world.spawn('tank', 0, 0, -12);
  const { input } = world.crew(tank);
  passOnGround(world, 10, () => {
    input.moveY = vehicle.pos.z < 0.01 && tank.speed() < 1 ? 0.3 : 0;
  });
  input.moveY = 1;
  passOnGround(world, 2);
  expect(vehicle.pos.z).toBeGreaterThan(1);
});

it('a parked car carries what moves on it, and has its weight back when it is picked up', async () => {
  const { world, vehicle, physics } = await openParked('test.car');
  const { R, rw } = physics;
  const load = rw.createRigidBody(R.RigidBodyDesc.dynamic().setTranslation(0, 3, 0));
  rw.createCollider(R.ColliderDesc.cuboid(0.5, 0.5, 0.5).setMass(60), load);
  passOnGround(world, 5, () => load.wakeUp());
  vehicle.gravityHeld = true;
  world.pass(0.1);
  expect(vehicle.physicsBody?.gravityScale()).toBe(1);
});

it.each([
  ['roof', 0],
  ['side', Math.SQRT1_2],
])('a car on its %s comes to rest', async (_side, w) => {
  const world = await openGround();
  const hitBoxes = [
    { x: 0, y: 0.575, z: 0, w: 2, h: 0.65, l: 5 },
    { x: 0, y: 1.28, z: 0.45, w: 1.72, h: 0.76, l: 1.8 },
  ];
  const car = world.spawn(world.defineVehicle('low', 'pickup', { hitBoxes }));
  world.pass(0.1);
  car.physicsBody?.setRotation({ x: 0, y: 0, z: Math.sqrt(1 - w * w), w }, true);
  car.physicsBody?.setTranslation(new V(0, 3, 0), true);
  world.pass(5);
  expect(car.physicsBody?.isSleeping()).toBe(true);
});
