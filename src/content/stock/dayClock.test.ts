import { describe, expect, it } from 'vitest';
import { clockText, DayClock } from './dayClock.ts';

describe('the day clock', () => {
  it.each([
    [0, 1],
    [5, 1],
    [6, 0.537],
    [6.2, 0.5],
    [7.1, 0.25],
    [8, 0],
    [17, 0],
    [18.8, 0.6],
    [23.99, 1],
  ])('lights the lamps at %d to %d', (hour, level) => {
    const clock = new DayClock();
    clock.start(hour);
    expect(clock.lampLevel).toBeCloseTo(level, 3);
  });

  it('moves one hour a minute and passes midnight', () => {
    const clock = new DayClock();
    clock.start(23.5);
    for (let second = 0; second < 60; second++) clock.update(1);
    expect(clock.hour).toBeCloseTo(0.5);
    expect(clock.isNight).toBe(true);
  });

  it('stays at noon with the lamps off while it is stopped', () => {
    const clock = new DayClock();
    clock.start(3);
    clock.stop();
    clock.update(600);
    expect(clock).toMatchObject({ running: false, hour: 12, lampLevel: 0, isNight: false });
  });

  it.each([
    [20.09, '8:05 PM'],
    [12, '12:00 PM'],
    [0, '12:00 AM'],
    [13.5, '1:30 PM'],
    [11.999, '11:59 AM'],
  ])('reads %d as %s', (hour, text) => {
    expect(clockText(hour)).toBe(text);
  });
});
