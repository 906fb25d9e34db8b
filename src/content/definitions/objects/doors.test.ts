/*
 * Checks the settings, movement and collision of hinged doors. The first suite covers how settings
 * are validated and completed. The second turns a leaf about its hinge and sweeps a body against
 * it, and the last tests whether two rectangles on the ground overlap. Expected poses and hit
 * fractions are worked out by hand from a leaf 1 m wide and 0.1 m thick.
 */
import { describe, expect, it } from 'vitest';
import { OrientedRect } from '#core/orientedRect.ts';
import { doorPanelPose, passageHit, rectanglesOverlap } from './doorGeometry.ts';
import { DOOR_DEFAULTS, doorProperties } from './doors.ts';

describe('door properties', () => {
  // Rows with two faults pin the order of the checks: hinge, then hinge depth, then the rest. An
  // angle of 0.1 is under the 0.2 minimum, and 3 exceeds 0.95π, about 2.985.
  it.each([
    [{ hinge: 'top', duration: 0 }, 'Invalid door hinge'],
    [{ hinge: null }, 'Invalid door hinge'],
    [{ hingeDepth: -1.5, duration: 0 }, 'Invalid hinge depth offset'],
    [{ hingeDepth: Number.NaN }, 'Invalid hinge depth offset'],
    [{ duration: 0.09 }, 'Invalid door settings'],
    [{ duration: 10.5 }, 'Invalid door settings'],
    [{ duration: '1' }, 'Invalid door settings'],
    [{ openAngle: 0.1 }, 'Invalid door settings'],
    [{ openAngle: 3 }, 'Invalid door settings'],
    [{ swing: 'toward' }, 'Invalid door settings'],
    [{ locked: 0 }, 'Invalid door settings'],
  ])('refuse %j', (given, problem) => {
    expect(() => doorProperties(given)).toThrow(new Error(problem));
  });

  it('fill in the defaults and keep what they do not know', () => {
    expect(doorProperties()).toEqual({
      duration: 0.65,
      openAngle: Math.PI / 2,
      swing: 'away',
      locked: false,
    });
    expect(doorProperties(true)).toEqual(DOOR_DEFAULTS);
    // The duration sits on its upper limit, and the angle's limits apply to its size, so -1.2
    // passes. The unknown `needsFit` must survive, because authors may store extra settings.
    const given = { openAngle: -1.2, duration: 10, hinge: 'right', hingeDepth: 1, needsFit: true };
    expect(doorProperties(given)).toEqual({ ...DOOR_DEFAULTS, ...given });
  });
});

describe('a door leaf', () => {
  const leaf = { position: [0, 1, 0], size: [1, 2, 0.1], yaw: 0 } as const;

  // With depth 0.2 the left hinge is at (-0.5, 0.2). The centre lies (0.5, -0.2) from it, which a
  // quarter turn makes (-0.2, -0.5), giving (-0.7, -0.3).
  it.each([
    [{ hinge: 'right' }, 1, { x: 0.5, z: 0.5, yaw: Math.PI / 2 }],
    [{ hinge: 'left' }, 1, { x: -0.5, z: -0.5, yaw: Math.PI / 2 }],
    [{}, 1, { x: -0.5, z: -0.5, yaw: Math.PI / 2 }],
    [{ hingeDepth: 0.2 }, 1, { x: -0.7, z: -0.3, yaw: Math.PI / 2 }],
    [{ hingeDepth: 0.2 }, 0, { x: 0, z: 0, yaw: 0 }],
  ] as const)('turns about its hinge: %j at %d', (properties, fraction, pose) => {
    const turned = doorPanelPose(leaf, properties, fraction, Math.PI / 2);
    expect(turned.x).toBeCloseTo(pose.x);
    expect(turned.z).toBeCloseTo(pose.z);
    expect(turned.yaw).toBeCloseTo(pose.yaw);
  });

  const rect = OrientedRect.ofBox(0, 0, 1, 0.1, 0);
  const at = (x: number, z: number, y = 0) => ({ x, y, z });
  // The result is the fraction of the path covered at contact. The near face is at z = -0.05, so a
  // path from -1 to 1 meets it after 0.95 of 2 m, or 0.475; a radius of 0.45 leaves 0.5 of 2 m, or
  // 0.25.
  it.each([
    ['head on', at(0, -1), at(0, 1), 0, 0.475],
    ['a wide body earlier', at(0, -1), at(0, 1), 0.45, 0.25],
    ['from inside', at(0, 0), at(0, 1), 0, 0],
    ['beside it', at(1, -1), at(1, 1), 0.45, undefined],
    ['stopping before it', at(0, -1), at(0, -0.2), 0, undefined],
    ['above it', at(0, -1, 1.99), at(0, 1, 1.99), 0, undefined],
    ['below it', at(0, -1, -1.79), at(0, 1, -1.79), 0, undefined],
    ['standing in it', at(0, 0), at(0, 0), 0, 0],
    ['standing beside it', at(0, 1), at(0, 1), 0, undefined],
  ])('is hit by a swept body %s', (_, a, b, radius, hit) => {
    const found = passageHit(rect, 0, 2, a, b, radius);
    // A hit at 0 is valid and falsy, so a miss is told apart by `undefined` alone.
    if (hit === undefined) expect(found).toBeUndefined();
    else expect(found).toBeCloseTo(hit);
  });
});

describe('ground rectangles', () => {
  const square = (x: number, yaw = 0) => OrientedRect.ofBox(x, 0, 1, 1, yaw);
  // Squares that merely share an edge don't overlap. The long thin bar in the last row crosses the
  // square with no corner of either inside the other, so testing corners alone would miss it.
  it.each([
    [square(1), false],
    [square(0.998), true],
    // A square rotated by 45° extends 0.707 m.
    [square(1.21, Math.PI / 4), false],
    [square(1.2, Math.PI / 4), true],
    // Separated only along the rotated square's own axis.
    [OrientedRect.ofBox(0.95, 0.95, 1, 1, Math.PI / 4), false],
    [OrientedRect.ofBox(0, 0, 0.1, 9, 1), true],
  ])('overlap or touch, case %#', (other, overlap) => {
    // Both orders are tried because the answer must not depend on which rectangle comes first.
    expect(rectanglesOverlap(square(0), other)).toBe(overlap);
    expect(rectanglesOverlap(other, square(0))).toBe(overlap);
  });
});
