// The node tree of a stock vehicle's model.
import { vehicleRig } from '#content/stock/vehicleRigNodes.ts';
import type { StockVehicleKind } from '#content/stock/vehicleTypes.ts';
import type { VehicleModel } from '#game/presentation/presentation.ts';
import { Color, Group, Mesh, type Object3D } from '#scene/three.ts';
import type { Bodywork } from './bodywork.ts';

export const GLASS = 0x1d3a4a;
export const STEEL = 0x6f757a;
export const LAMP = 0xf5deb0;
export const TAIL_LAMP = 0xc0392b;

/** Mixes a colour toward another in linear light. */
export const tint = (base: number, team: number, fraction: number): number =>
  new Color(base).lerp(new Color(team), fraction).getHex();

export const markingOf = (team: number): number => tint(team, 0x000000, 0.1);

/** The named nodes that aren't meshes, by name. */
export function collect(group: Object3D): Record<string, Object3D> {
  const found = new Map<string, Object3D>();
  group.traverse((node) => {
    if (node.name && !(node instanceof Mesh)) found.set(node.name, node);
  });
  return Object.fromEntries(found);
}

/** Hangs one mesh on each frame of the kind's rig; "root" is the vehicle itself. */
export function stockModel(kind: StockVehicleKind, pieces: Readonly<Record<string, Bodywork>>): VehicleModel {
  const { group, parts } = vehicleRig<Object3D>(kind, () => new Group());
  for (const [id, piece] of Object.entries(pieces)) (parts[id] ?? group).add(piece.build());
  return { group, parts, anchors: collect(group) };
}
