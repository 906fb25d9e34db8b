// Furniture and cover of the pavilion on the square.
import type { DrawModel } from '../modelKit.ts';
import { lightString } from './fixtures.ts';
import { arcade } from './pavilion/arcade.ts';
import { band } from './pavilion/band.ts';
import { dome } from './pavilion/dome.ts';
import { flowerBed, gardenBench, parasolBed, statue } from './pavilion/garden.ts';

/**
 * The lights span 6.4 m and sag by 0.36, so the two middle bulbs hang from about y = 0.144. Their
 * glass reaches 0.14 lower and ends just above y = 0; more sag would push it below.
 */
export const PAVILION: Readonly<Record<string, DrawModel>> = {
  'pavilion-arcade': arcade,
  'pavilion-band': band,
  'pavilion-bench': gardenBench,
  'pavilion-dome': dome,
  'pavilion-flowerbed': flowerBed,
  'pavilion-lights': (shape) => lightString(shape, [-3.2, 0.5, 0], [3.2, 0.5, 0], 10, 0.36),
  'pavilion-parasol': parasolBed,
  'pavilion-statue': statue,
};
