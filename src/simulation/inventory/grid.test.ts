import { describe, expect, it } from 'vitest';
import { Grid } from './grid.ts';

const thing = (w: number, h: number) => ({ def: { size: [w, h] as const } });

describe('a grid', () => {
  it('rotates an item only if it fits upright nowhere', () => {
    expect(new Grid(1, 2).findSpot(thing(2, 1))).toEqual({ x: 0, y: 0, rot: 1 });
    expect(new Grid(3, 2).findSpot(thing(1, 2))).toEqual({ x: 0, y: 0, rot: 0 });
    expect(new Grid(1, 2).findSpot(thing(2, 2))).toBeUndefined();
  });

  it('finds the first free spot by rows, past whatever is in the way', () => {
    const grid = new Grid(4, 4);
    grid.place(thing(2, 2), 0, 0);
    expect(grid.findSpot({ def: {} })).toEqual({ x: 2, y: 0, rot: 0 });
    expect(grid.findSpot(thing(3, 1))).toEqual({ x: 0, y: 2, rot: 0 });
    expect(grid.findSpot(thing(2, 4))).toEqual({ x: 2, y: 0, rot: 0 });
    expect(grid.findSpot(thing(3, 3))).toBeUndefined();
  });

  it('lets an item overlap its old position, and rejects invalid cells', () => {
    const grid = new Grid(3, 2);
    const box = thing(2, 2);
    const pin = thing(1, 1);
    grid.place(box, 0, 0);
    expect(grid.fits(box, 1, 0)).toBe(true);
    grid.place(pin, 2, 1);
    expect(grid.fits(box, 1, 0)).toBe(false);
    expect(grid.fits(box, 1, 0, 0, pin)).toBe(true);
    for (const [x, y] of [
      [-1, 0],
      [0, 1],
      [0.5, 0],
      [Number.NaN, 0],
    ] as const) {
      expect(grid.fits(box, x, y), `${x}, ${y}`).toBe(false);
    }
  });
});
