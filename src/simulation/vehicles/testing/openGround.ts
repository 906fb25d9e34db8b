import { expect, onTestFinished } from 'vitest';
import { ProvingGround } from './provingGround.ts';

/** A proving ground for one test, which fails if the guard has logged anything that the test didn't take. */
export async function openGround(...options: Parameters<typeof ProvingGround.open>): Promise<ProvingGround> {
  const world = await ProvingGround.open(...options);
  onTestFinished(() => {
    world.dispose();
    expect(world.problems).toEqual([]);
  });
  return world;
}
