// Handling of every kind beside its table row, a drive across the city, and the cost of 32 driving cars.
import type { CarSpec } from '#content/definitions/vehicles/vehicleSchema.ts';
import { wrapAngle } from '#core/math.ts';
import { V } from '#core/vector.ts';
import { builtCity } from '#testing/bench/city.ts';
import { compare, report, summary } from '#testing/bench/measure.ts';
import type { BuiltMap, RoadTile } from '../map/builtMap.ts';
import { stepEngine } from '../physics/physicsStep.ts';
import { createEntry } from './dynamics/createEntry.ts';
import { DynamicVehicles } from './dynamics/dynamicVehicles.ts';
import type { Car } from './kinds/car.ts';
import { measureHandling } from './testing/handling.ts';
import { ProvingGround } from './testing/provingGround.ts';

const STEP = 1 / 60;
const TYPES = ['test.car', 'test.apc', 'tank', 'heli', 'jet', 'test.plane', 'rowboat', 'test.motorboat'];

async function printHandling(): Promise<void> {
  const { vehicleDefinitions } = await ProvingGround.open({ physics: false });
  const cell = (value: number | undefined): string => (value ? value.toFixed(2) : '-').padStart(7);
  const heading = '    row physics  none |';
  console.log(
    `  ${''.padEnd(16)}${['top speed, m/s', 'climb, m/s', 'turn, rad/s'].map((text) => text.padStart(23)).join('')}`,
  );
  console.log(`  ${''.padEnd(16)}${heading.repeat(3)}`);
  for (const type of TYPES) {
    const row: { maxSpeed: number; climbRate?: number; yawRate?: number; turnRate?: number } =
      vehicleDefinitions.get(type);
    const runs = [await measureHandling(type, true), await measureHandling(type, false)];
    const column = (stated: number | undefined, key: 'speed' | 'climb' | 'turn'): string =>
      `${cell(stated)}${runs.map((run) => cell(run[key])).join('')} |`;
    const figures =
      column(row.maxSpeed, 'speed') +
      column(row.climbRate, 'climb') +
      column(row.yawRate ?? row.turnRate, 'turn');
    console.log(
      `  ${type.padEnd(16)}${figures}${runs.every(({ survived }) => survived) ? '' : ' DESTROYED'}`,
    );
  }
}

/** Drives every long straight street of the city at full throttle. */
async function crossCity(map: BuiltMap): Promise<void> {
  const world = await ProvingGround.open({ map });
  const roads = (map.layout.roads ?? []) as readonly RoadTile[];
  let distance = 0;
  let jolt = 0;
  let damage = 0;
  for (const [back, ahead, heading] of [
    ['w', 'e', Math.PI / 2],
    ['n', 's', 0],
  ] as const) {
    const direction = new V(Math.sin(heading), 0, Math.cos(heading));
    for (const first of roads.filter(({ conn }) => conn[ahead] && !conn[back])) {
      let last = first;
      while (last.conn[ahead]) {
        const { ti, tj } = last;
        last =
          roads.find(
            (tile) => tile.ti === ti + Math.round(direction.x) && tile.tj === tj + Math.round(direction.z),
          ) ?? first;
      }
      const length = Math.hypot(last.x - first.x, last.z - first.z);
      const car = world.spawn('test.car', first.x, map.heightAt(first.x, first.z), first.z, heading);
      const driver = world.crew(car, { moveY: 1 });
      const start = car.pos.clone();
      for (let step = 0; step < 3600 && car.alive && car.pos.distanceTo(start) < length; step++) {
        const speed = car.speed();
        const aside = (car.pos.x - start.x) * direction.z - (car.pos.z - start.z) * direction.x;
        driver.input.moveX = wrapAngle(car.heading - heading) + 0.02 * aside;
        world.simulate(STEP);
        jolt = Math.max(jolt, speed - car.speed());
      }
      distance += car.pos.distanceTo(start);
      damage += car.maxHealth - car.health;
      world.removeCharacter(driver);
      car.dispose();
    }
  }
  report('A car along every street of the city', distance, 'm');
  report('  largest loss of speed in one step', jolt, 'm/s', 2);
  report('  damage', damage, 'points', 0);
}

/** Both scenes hold the same bodies and wheels, driving east at the same speed. Their steps are timed in turn. */
async function driveCars(
  scene: string,
  maxRatio: number,
  starts: readonly V[],
  map?: BuiltMap,
): Promise<void> {
  const [ours, bare] = [await ProvingGround.open({ map }), await ProvingGround.open({ map })];
  const spawn = (world: ProvingGround): Car[] =>
    starts.map(({ x, y, z }) => world.spawn<Car>('test.car', x, y, z, Math.PI / 2));
  const cars = spawn(ours);
  for (const car of cars) ours.crew(car, { moveY: 0.4 });
  const { physics } = bare;
  if (!physics) throw new Error('Physics did not start');
  const entries = spawn(bare).map((car) => createEntry(new DynamicVehicles(physics), car));
  const { wheels: layout } = (ours.vehicleDefinitions.get('test.car') as CarSpec).physics;
  const pose = { position: new V(), rotation: { x: 0, y: 0, z: 0, w: 1 } };
  const stepBare = (): void => {
    for (const { wheels, mass } of entries) {
      if (!wheels) continue;
      const force = (Math.min(8, (12.8 - wheels.raw.currentVehicleSpeed()) * 2.5) * mass) / layout.length;
      for (let index = 0; index < layout.length; index++) {
        wheels.raw.setWheelEngineForce(index, force);
      }
      wheels.raw.updateVehicle(STEP, physics.R.QueryFilterFlags.EXCLUDE_DYNAMIC);
    }
    stepEngine(physics.rw, physics.contactEvents);
    for (const { body } of entries) {
      body.translation(pose.position);
      body.rotation(pose.rotation);
    }
  };
  const stepOurs = (): void => {
    for (const car of cars) car.update(STEP);
    ours.physics?.update(STEP);
  };
  const times: [number[], number[]] = [[], []];
  for (let step = -500; step < 500; step++) {
    [stepOurs, stepBare].forEach((run, index) => {
      const start = performance.now();
      run();
      if (step >= 0) times[index]?.push(performance.now() - start);
    });
  }
  compare(
    `${cars.length} cars driving ${scene}, one step`,
    summary(times[0]),
    "the engine's vehicle controller alone",
    summary(times[1]),
    maxRatio,
  );
}

const city = await builtCity();
const streets = (city.layout.roads ?? []).filter(({ conn }) => conn.e && !conn.w).slice(0, 4);
const queue = streets.flatMap(({ x, z }) =>
  Array.from({ length: 8 }, (_, n) => new V(x + n * 12, city.heightAt(x + n * 12, z), z)),
);
await printHandling();
await crossCity(city);
await driveCars('in the city', 1.5, queue, city);
// The worst case for the ratio, since the engine has almost nothing to do. It varies between 1.4 and 1.6.
await driveCars(
  'on two triangles',
  1.65,
  queue.map((start) => start.clone().setY(0)),
);
