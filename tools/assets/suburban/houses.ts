/*
 * Gathers the house drawings from three modules into one record, keyed by model name, which a kit
 * can spread into its list of models.
 */
import type { DrawModel } from '../modelKit.ts';
import { angleHouse, barnHouse, cottage, craftsman, dormerHouse, ranch, tentHouse } from './cottages.ts';
import { doubleGable, gableFront, manor, saltBox, stepGable, terraceHouse, twins } from './townHouses.ts';
import { blades, chalet, cubes, farmhouse, mansard, towerHouse, villa } from './villas.ts';

/**
 * The position decides the name: cubes, at index 4, becomes building-type-e. Inserting or moving a
 * house renames those after it, so add new ones at the end.
 */
const inOrder = [
  cottage,
  gableFront,
  angleHouse,
  manor,
  cubes,
  dormerHouse,
  barnHouse,
  ranch,
  towerHouse,
  saltBox,
  twins,
  blades,
  stepGable,
  villa,
  chalet,
  craftsman,
  mansard,
  farmhouse,
  tentHouse,
  terraceHouse,
  doubleGable,
];

/** The houses by letter, from a to u. */
export const HOUSES: Readonly<Record<string, DrawModel>> = Object.fromEntries(
  inOrder.map((house, i) => [`building-type-${String.fromCharCode(97 + i)}`, house]),
);
