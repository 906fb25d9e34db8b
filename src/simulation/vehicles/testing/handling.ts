// Measures how a vehicle type performs with the controls held at their limits.
import { wrapAngle } from '#core/math.ts';
import type { Vehicle } from '../base/vehicle.ts';
import type { Boat } from '../boat/boat.ts';
import { ProvingGround } from './provingGround.ts';

export interface Handling {
  /** m/s, m/s and rad/s. A right turn is positive. */
  readonly speed: number;
  readonly climb: number;
  readonly turn: number;
  readonly survived: boolean;
  readonly problems: readonly string[];
}

/** Radians by which a pilot looks to the right of the nose, and up. */
const LOOK_ASIDE = 1;
const LOOK_UP = 0.35;

export async function measureHandling(typeId: string, physics: boolean): Promise<Handling> {
  const world = await ProvingGround.open({ physics, sea: typeId.endsWith('boat') });
  const entity = world.spawn<Vehicle | Boat>(typeId, 0, 0, -2000);
  const driver = world.crew(entity);
  const { input } = driver;
  const flies = ['heli', 'jet', 'plane'].includes(entity.kind);
  /** Holds the controls for `settle` seconds, then returns the means over the next three. */
  const run = (settle: number, hold = (): void => {}): Omit<Handling, 'survived' | 'problems'> => {
    const mean = { speed: 0, climb: 0, turn: 0 };
    for (let step = -settle * 60; step < 180; step++) {
      const { heading } = entity;
      const { x, y, z } = entity.pos;
      hold();
      world.simulate(1 / 60);
      if (step < 0) continue;
      mean.speed += Math.hypot(entity.pos.x - x, entity.pos.z - z) / 3;
      mean.climb += (entity.pos.y - y) / 3;
      mean.turn += wrapAngle(heading - entity.heading) / 3;
    }
    return mean;
  };

  let climb = 0;
  if (flies) {
    const isHeli = entity.kind === 'heli';
    Object.assign(input, { up: true, moveY: isHeli ? 0 : 1 });
    driver.pitch = LOOK_UP;
    ({ climb } = run(isHeli ? 4 : 12));
    input.up = false;
    driver.pitch = 0;
  }
  input.moveY = 1;
  const { speed } = run(flies ? 20 : 12);
  const { turn } = run(3, () => {
    if (flies) driver.yaw = entity.heading + Math.PI - LOOK_ASIDE;
    else Object.assign(input, { moveX: 1, moveY: { car: 0.25, tank: 0 }[entity.kind as string] ?? 1 });
  });
  const survived = entity.alive;
  world.dispose();
  return { speed, climb, turn, survived, problems: world.problems };
}
