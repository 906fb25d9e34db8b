// A city with many doors: their cost at rest and their overhead on pathfinding.
import { mulberry32 } from '#core/random.ts';
import type { MutableVector3Tuple } from '#core/vector.ts';
import { builtCity } from '#testing/bench/city.ts';
import { compare, report, time } from '#testing/bench/measure.ts';
import { NavGrid } from '../navigation/navGrid.ts';
import { PathService } from '../navigation/pathService.ts';
import { testDoor } from '../testing/testDoor.ts';
import { TestPerson, TestWorld } from '../testing/testWorld.ts';
import { DoorSystem } from './doorSystem.ts';
import type { DoorEvents } from './doorWorld.ts';

const DOORS = 500;
const TRIPS = 50;
const map = await builtCity();
const world = Object.assign(new TestWorld<DoorEvents>(map), { objectModels: { has: () => false } });
const nav = new NavGrid(map);
const random = mulberry32(3);
const pick = () => map.interest[Math.floor(random() * map.interest.length)] ?? map.center;
const trips = Array.from({ length: TRIPS }, () => [pick(), pick()] as const);
const walker = new TestPerson(0, 0);
world.characters = [walker];

const findAll = (): void => {
  const paths = new PathService(nav, { budgetMs: Number.POSITIVE_INFINITY });
  for (const [from, to] of trips) paths.request(from.x, from.z, to.x, to.z, () => {}, { actor: walker });
  paths.update();
};
const without = time(findAll, { runs: 5 });

const doors = new DoorSystem(world);
for (let n = 0; n < DOORS; n++) {
  const { x, z } = pick();
  const position: MutableVector3Tuple = [x + random() * 9, map.heightAt(x, z) + 1, z + random() * 9];
  doors.create(testDoor({ id: `door-${n}`, position, yaw: random() * 3 }));
}
compare(`${TRIPS} paths past ${DOORS} doors`, time(findAll, { runs: 5 }), 'no doors', without, 1.5);
report(`a step of ${DOORS} doors at rest`, time(() => doors.update(1 / 60), { runs: 99 }).median, 'ms', 0.1);
for (const { id } of doors.list.slice(0, 50)) doors.setOpen(id, true);
report('a step of 50 doors in motion', time(() => doors.update(1 / 600), { runs: 99 }).median, 'ms', 1);
