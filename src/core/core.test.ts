import { describe, expect, it, vi } from 'vitest';
import { CellPath } from './cellPath.ts';
import { Disposal } from './disposal.ts';
import { Events } from './events.ts';
import { wrapAngle } from './math.ts';
import { OrientedRect } from './orientedRect.ts';
import { PerformanceStats } from './performanceStats.ts';
import { cloneData, plainData, sameData } from './plainData.ts';
import { SpatialHash } from './spatialHash.ts';

describe('Events', () => {
  it('calls a handler once for each emit, also one added meanwhile, and none removed before its turn', () => {
    const events = new Events<{ hit: number }>();
    const calls: string[] = [];
    events.on('hit', () => {
      calls.push('first');
      removeThird();
      events.on('hit', late);
    });
    const late = () => calls.push('late');
    const second = () => calls.push('second');
    events.on('hit', second);
    events.on('hit', second);
    const removeThird = events.on('hit', () => calls.push('third'));
    events.emit('hit', 1);
    expect(calls).toEqual(['first', 'second', 'late']);
  });
});

describe('OrientedRect', () => {
  const rect = OrientedRect.ofBox(10, 5, 2, 6, 0.7);

  it('round-trips yaw and points', () => {
    expect(rect.yaw).toBeCloseTo(0.7);
    const local = rect.toLocal(3, -4);
    const world = rect.toWorld(local.along, local.across);
    expect(world.x).toBeCloseTo(3);
    expect(world.z).toBeCloseTo(-4);
  });

  it.each([
    ['from outside, to the near side', { along: 0, across: 1.2 }, 0.5, { along: 0, across: 1.5 }],
    ['that only touches: not at all', { along: 3.5, across: 0 }, 0.5, undefined],
    ['from the middle, across', { along: 0, across: 0 }, 0.5, { along: 0, across: 1.5 }],
    ['from inside, through the nearer end', { along: -2.9, across: 0.1 }, 0.5, { along: -3.5, across: 0.1 }],
  ])('pushes a circle out %s', (_, from, radius, to) => {
    const p = rect.toWorld(from.along, from.across);
    const moved = rect.pushOutCircle(p, radius);
    const end = rect.toLocal(p.x, p.z);
    expect(moved).toBe(to !== undefined);
    expect(end.along).toBeCloseTo((to ?? from).along);
    expect(end.across).toBeCloseTo((to ?? from).across);
  });
});

describe('SpatialHash', () => {
  it('finds nothing at coordinates too large to count cells', () => {
    const hash = new SpatialHash<string>();
    hash.insert('far', 1e300, 0, 1e300, 0);
    expect(hash.within(1e300, 0, 1e300, 0)).toEqual([]);
    expect(hash.within(0, -1e300, 0, -1e300)).toEqual([]);
  });

  it('answers a query from here to far outside the map at once', () => {
    const hash = new SpatialHash<string>();
    hash.insert('here', 0, 0, 1, 1);
    expect(hash.within(0, 0, 1e12, 1e12)).toEqual(['here']);
  });

  it('shares lists between cells of one key and takes every occurrence out again', () => {
    const hash = new SpatialHash<string>();
    hash.insert('wide', -8, -8, 15, 15);
    expect(hash.at(8, 8)).toEqual(['wide', 'wide']);
    hash.remove('wide', -8, -8, 15, 15);
    expect(hash.cells.size).toBe(0);
    expect(hash.at(8, 8)).toBe(hash.at(100, 100));
  });

  it('finds items across a cell boundary', () => {
    const hash = new SpatialHash<string>();
    hash.insert('post', 8.1, 1, 8.3, 1.2);
    expect(hash.at(7.9, 1)).toEqual([]);
    expect(hash.within(7, 0, 9, 2)).toEqual(['post']);
  });

  it('notifies listeners of the changed region', () => {
    const hash = new SpatialHash<string>();
    const changes: number[][] = [];
    const unwatch = hash.watch((...corners) => changes.push(corners));
    hash.insert('post', 1, 2, 3, 4);
    hash.remove('post', 1, 2, 3, 4);
    unwatch();
    hash.changed();
    expect(changes).toEqual([
      [1, 2, 3, 4],
      [1, 2, 3, 4],
    ]);
  });
});

describe('CellPath', () => {
  const cells = (path: CellPath): string[] =>
    path.columns.slice(0, path.count).map((column, n) => `${column},${path.rows[n]}`);

  it('crosses every cell of a ray, corners too, and ends at its range', () => {
    const length = Math.hypot(15, -9);
    const path = new CellPath().lay(8, 1, 7, 15 / length, -9 / length, length);
    expect(cells(path)).toEqual(['0,0', '1,0', '1,-1']);
    expect(path.exits.slice(0, path.count).at(-1)).toBe(length);
    expect(cells(path.lay(8, -1, 4, 0, 0, 50))).toEqual(['-1,0']);
  });

  it.each([
    [Number.NaN, 1, 10],
    [0, Number.POSITIVE_INFINITY, 10],
    [0, 1, Number.POSITIVE_INFINITY],
    [0, 1, Number.NaN],
  ])('goes nowhere from x %f along %f for %f metres', (x, dx, range) => {
    expect(new CellPath().lay(8, x, 0, dx, 0, range).count).toBe(0);
  });
});

describe('wrapAngle', () => {
  it.each([
    [3 * Math.PI + 0.1, -Math.PI + 0.1],
    [-3 * Math.PI - 0.1, Math.PI - 0.1],
    [1e9 * 2 * Math.PI, 0],
    [-0.5, -0.5],
  ])('wraps %f to %f', (angle, wrapped) => {
    expect(wrapAngle(angle)).toBeCloseTo(wrapped, 5);
  });
});

describe('plainData', () => {
  const nested = (levels: number, core: unknown): unknown =>
    levels === 0 ? core : { in: nested(levels - 1, core) };
  const cycle: Record<string, unknown> = { list: [] };
  (cycle.list as unknown[]).push(cycle);
  const decorated = Object.assign([1], { extra: 2 });
  const holed = Object.assign(new Array(2), { 0: 1, extra: 2 });

  it.each([
    [nested(49, 1), 'Content nesting is too deep'],
    [[1, Number.NaN], 'Expected finite, acyclic JSON data'],
    [{ a: undefined }, 'Expected finite, acyclic JSON data'],
    [cycle, 'Expected finite, acyclic JSON data'],
    [new Float32Array(2), 'Engine objects are not content data'],
    [decorated, 'Sparse or decorated arrays are not content data'],
    [holed, 'Sparse or decorated arrays are not content data'],
    [JSON.parse('{"a":{"__proto__":1}}'), 'Unsafe content key'],
  ])('refuses case %#', (value, sentence) => {
    expect(() => plainData(value)).toThrow(sentence);
  });

  it('accepts what is shared but no cycle, and copies it apart', () => {
    const shared = { n: 1 };
    const value = { z: [shared, shared], a: nested(46, 1) };
    expect(() => plainData(value)).not.toThrow();
    const copy = cloneData(value);
    expect(copy.z[0]).not.toBe(copy.z[1]);
    expect(JSON.stringify(copy)).toBe(JSON.stringify(value));
  });
});

describe('sameData', () => {
  const value = { list: [0, { a: 1, b: null }], text: 'x' };
  it.each<[unknown, boolean, boolean]>([
    [{ list: [-0, { a: 1, b: null }], text: 'x' }, true, true],
    [{ text: 'x', list: [0, { b: null, a: 1 }] }, true, false],
    [{ list: [0, { a: 1, c: null }], text: 'x' }, false, false],
    [{ list: [0, { a: 1, b: {} }], text: 'x' }, false, false],
    [{ list: [0], text: 'x' }, false, false],
    [{ list: { 0: 0, 1: { a: 1, b: null } }, text: 'x' }, false, false],
  ])('compares case %#', (other, same, sameInOrder) => {
    expect([sameData(value, other), sameData(other, value, true)]).toEqual([same, sameInOrder]);
    expect(JSON.stringify(value) === JSON.stringify(other)).toBe(sameInOrder);
  });

  it('treats NaN as equal to itself, so that a HUD isn’t redrawn every frame for it', () => {
    expect([sameData([Number.NaN], [Number.NaN]), sameData([Number.NaN], [0])]).toEqual([true, false]);
  });
});

describe('Disposal', () => {
  it('runs every step, the last first, and reports all that failed as one error', () => {
    const disposal = new Disposal();
    const order: number[] = [];
    disposal.add(() => order.push(1));
    disposal.add(() => {
      throw new Error('second');
    });
    disposal.add(() => {
      order.push(3);
      throw new Error('third');
    });
    expect(() => disposal.dispose()).toThrow('third; second');
    expect(order).toEqual([3, 1]);
    const late = vi.fn();
    disposal.add(late);
    expect(late).toHaveBeenCalledOnce();
  });
});

describe('PerformanceStats', () => {
  it('summarises what is left of its window', () => {
    const stats = new PerformanceStats({ windowMs: 1000 });
    stats.record({ cost: 500 }, 0);
    for (let n = 1; n <= 20; n++) stats.record({ cost: n }, 1000 + n * 10);
    expect(stats.snapshot(1200)).toEqual({
      samples: 20,
      rate: 100,
      cost: { avg: 10.5, p95: 19, max: 20 },
    });
    expect(stats.snapshot(9000)).toEqual({ samples: 0, rate: 0 });
  });
});
