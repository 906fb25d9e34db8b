// Applies a vehicle rig's transforms to scene nodes, with or without a model. The caller supplies the node type, so
// this layer needs no renderer.
import { mapRows } from './rows.ts';
import { type RigFrame, VEHICLE_RIGS } from './vehicleRigs.ts';
import type { StockVehicleKind } from './vehicleTypes.ts';

interface RigNode {
  name: string;
  readonly parent: unknown;
  readonly position: { set(x: number, y: number, z: number): unknown };
  add(child: RigNode): unknown;
}

export interface VehicleNodes<Node extends RigNode> {
  readonly group: Node;
  readonly parts: Readonly<Record<string, Node>>;
  readonly anchors: Readonly<Record<string, Node>>;
}

/** A rig of empty nodes, for headless hosts. */
export function vehicleRig<Node extends RigNode>(
  kind: StockVehicleKind,
  createNode: () => Node,
): VehicleNodes<Node> {
  const { parts, anchors } = VEHICLE_RIGS[kind];
  return configureVehicleRig(kind, {
    group: createNode(),
    parts: mapRows(parts, () => createNode()),
    anchors: mapRows(anchors, (_, id) => Object.assign(createNode(), { name: id })),
  });
}

/** Positions and parents a model's parts and anchors according to the rig; returns the same model. */
export function configureVehicleRig<Model extends VehicleNodes<RigNode>>(
  kind: StockVehicleKind,
  model: Model,
): Model {
  const { parts, anchors } = VEHICLE_RIGS[kind];
  const place = (node: RigNode | undefined, id: string, [parentId, x, y, z]: RigFrame): void => {
    const parent = parentId === 'root' ? model.group : model.parts[parentId];
    if (!node || !parent) throw new Error(`The ${kind} model has no ${node ? parentId : id}`);
    node.position.set(x, y, z);
    if (node.parent !== parent) parent.add(node);
  };
  for (const [id, frame] of Object.entries(parts)) place(model.parts[id], id, frame);
  for (const [id, frame] of Object.entries(anchors)) place(model.anchors[id], id, frame);
  return model;
}
