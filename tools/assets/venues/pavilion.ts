// Furniture and cover of the pavilion on the square.
import type { DrawModel } from '../modelKit.ts';
import { arcade } from './pavilion/arcade.ts';
import { band } from './pavilion/band.ts';
import { dome } from './pavilion/dome.ts';
import { flowerBed, gardenBench, parasolBed, statue } from './pavilion/garden.ts';
import { lights } from './pavilion/lights.ts';

export const PAVILION: Readonly<Record<string, DrawModel>> = {
  'pavilion-arcade': arcade,
  'pavilion-band': band,
  'pavilion-bench': gardenBench,
  'pavilion-dome': dome,
  'pavilion-flowerbed': flowerBed,
  'pavilion-lights': lights,
  'pavilion-parasol': parasolBed,
  'pavilion-statue': statue,
};
