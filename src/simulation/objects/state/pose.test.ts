import { describe, expect, it } from 'vitest';
import { mulberry32 } from '#core/random.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { Quaternion } from '#scene/three.ts';
import { headingOf, isUpright, orientation, quaternionToEuler } from './pose.ts';

describe('the angles of an object', () => {
  it('are those that tilt least, wherever it faces', () => {
    for (const yaw of [0, 1, Math.PI / 2, 2, 3, -1.6, -3]) {
      // Rounded to float32, as the physics engine stores it.
      const turn = new Quaternion(...orientation([0, yaw, 0]).toArray().map(Math.fround));
      const [x, y, z] = quaternionToEuler(turn, [0, 0, 0]);
      expect(Math.abs(x) + Math.abs(z)).toBeLessThan(1e-6);
      expect(y).toBeCloseTo(yaw, 6);
    }
  });

  it('round-trip to the same orientation', () => {
    const random = mulberry32(5);
    for (let n = 0; n < 200; n++) {
      const turn = orientation([random() * 7 - 3.5, random() * 7 - 3.5, random() * 7 - 3.5]);
      const again = orientation(quaternionToEuler(turn, [0, 0, 0]));
      expect(Math.abs(again.dot(turn))).toBeCloseTo(1);
    }
  });

  it.each<[Vector3Tuple, boolean]>([
    [[0, 2, 0], true],
    [[Math.PI, Math.PI - 2, Math.PI], true],
    [[0, 0, Math.PI], false],
    [[Math.PI, 0, 0], false],
    [[0.01, 2, 0], false],
    [[0, 2, -0.01], false],
  ])('%j stand upright: %j', (rotation, upright) => {
    expect(isUpright(rotation, 0.001)).toBe(upright);
    if (upright) expect(headingOf(rotation)).toBeCloseTo(2);
  });
});
