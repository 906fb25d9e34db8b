import { aircraft } from './aircraft.ts';
import { apc, tank } from './armour.ts';
import { boat } from './boats.ts';
import { car } from './cars.ts';
import { helicopter } from './helicopter.ts';
import { ModelTree } from './modelTree.ts';

const BUILDERS = new Map<string, (tree: ModelTree, paint?: number) => void>([
  ['car', (tree) => car(tree, 'car')],
  ['pickup', (tree, paint) => car(tree, 'pickup', paint)],
  ['apc', apc],
  ['tank', tank],
  ['plane', (tree) => aircraft(tree, 'plane')],
  ['jet', (tree) => aircraft(tree, 'jet')],
  ['heli', helicopter],
  ['rowboat', (tree) => boat(tree, 'rowboat')],
  ['motorboat', (tree) => boat(tree, 'motorboat')],
]);

/**
 * A preset's reference model as a GLB. Each moving part is a node with the part's name, at the part's pivot. Pickups and
 * APCs can have another `paint`.
 */
export async function vehiclePresetModel(kind: string, paint?: number): Promise<Uint8Array> {
  const build = BUILDERS.get(kind);
  if (!build) throw new Error(`Unknown reference vehicle preset: ${kind}`);
  const tree = new ModelTree();
  build(tree, paint);
  return tree.toGlb();
}
