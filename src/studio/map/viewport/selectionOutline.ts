import { TOOL_PALETTE } from '#content/documents/creatorTool.ts';
import {
  BufferGeometry,
  Group,
  LineBasicMaterial,
  type LineBasicMaterialParameters,
  LineSegments,
  Vector3,
} from '#scene/three.ts';
import { members, objectById, selectedObject } from '../editing/selection.ts';
import type { MapWorkshop, PlacedObject } from '../mapWorkshop.ts';

const HINGE_COLOR = 0xffcf45;
const HINGE_RENDER_ORDER = 20;
/** Keeps the lines clear of the object's faces. */
const MARGIN_METRES = 0.01;
/** The twelve edges of a box, as pairs of corners; a corner's bits are its x, y and z. */
const EDGES = [0, 1, 2, 3, 4, 5, 6, 7, 0, 2, 1, 3, 4, 6, 5, 7, 0, 4, 1, 5, 2, 6, 3, 7];
const UP = new Vector3(0, 1, 0);

const toWorld = ({ position, yaw }: PlacedObject, x: number, y: number, z: number): Vector3 =>
  new Vector3(x, y, z).applyAxisAngle(UP, yaw).add(new Vector3(...position));

function boxEdges(object: PlacedObject): Vector3[] {
  const offset = (corner: number, axis: number): number =>
    (corner & (1 << axis) ? 1 : -1) * ((object.size[axis] ?? 0) / 2 + MARGIN_METRES);
  return EDGES.map((corner) => toWorld(object, offset(corner, 0), offset(corner, 1), offset(corner, 2)));
}

function hingeLine(door: PlacedObject): Vector3[] {
  const { size, properties } = door;
  const x = (size[0] / 2) * (properties?.hinge === 'right' ? 1 : -1);
  return [-0.5, 0.5].map((end) => toWorld(door, x, end * size[1], Number(properties?.hingeDepth ?? 0)));
}

const lines = (look: LineBasicMaterialParameters) =>
  new LineSegments(
    new BufferGeometry(),
    new LineBasicMaterial({ toneMapped: false, transparent: true, ...look }),
  );

/** The boxes around the selection's members, faint where something hides them, and a selected door's hinge. */
export class SelectionOutline {
  readonly #edges = lines({});
  readonly #hiddenEdges = lines({ opacity: 0.35, depthTest: false });
  readonly #hinge = lines({ color: HINGE_COLOR, depthTest: false });
  readonly root = new Group().add(this.#hiddenEdges, this.#edges, this.#hinge);
  #shown: readonly unknown[] = [];

  constructor() {
    this.root.name = 'selection-outline';
    this.#hinge.renderOrder = HINGE_RENDER_ORDER;
  }

  /** Cheap while nothing has changed. */
  update(workshop: MapWorkshop): void {
    const { selected, tool, testing } = workshop;
    this.root.visible = !testing;
    // The members are a new list whenever the document or the selection has changed.
    const state = [members(workshop), selected, tool.mode];
    if (state.every((part, index) => part === this.#shown[index])) return;
    this.#shown = state;
    const objects = members(workshop).flatMap((id) => objectById(workshop, id) ?? []);
    const primary = selectedObject(workshop);
    const edges = new BufferGeometry().setFromPoints(objects.flatMap(boxEdges));
    for (const part of [this.#edges, this.#hiddenEdges, this.#hinge]) part.geometry.dispose();
    for (const part of [this.#edges, this.#hiddenEdges]) {
      part.geometry = edges;
      part.material.color.setHex(TOOL_PALETTE[tool.mode]);
    }
    this.#hinge.geometry = new BufferGeometry().setFromPoints(
      primary?.type === 'door' ? hingeLine(primary) : [],
    );
  }
}
