// The editing aids in a world's scene: the reference grid, the markers' wireframes and the tools' previews.
import { TOOL_PALETTE } from '#content/documents/creatorTool.ts';
import type { MapData, Shared } from '#content/documents/mapDocument.ts';
import {
  BoxGeometry,
  BufferAttribute,
  BufferGeometry,
  DoubleSide,
  EdgesGeometry,
  type GridHelper,
  Group,
  Line,
  LineBasicMaterial,
  LineSegments,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  RingGeometry,
  Vector3,
} from '#scene/three.ts';
import { isMarker } from '#studio/shared/runtime/authoringPatches.ts';
import { referenceGrid, WITHOUT_DEPTH } from './referenceGrid.ts';

export const MARKER_COLOR = 0x7ee4d0;
const GRID_LIFT_METRES = 0.025;

function hidden<Helper extends Object3D>(name: string, helper: Helper, renderOrder = 0): Helper {
  return Object.assign(helper, { name, renderOrder, visible: false });
}

function beam(name: string): Line<BufferGeometry, LineBasicMaterial> {
  const line = new Line(
    new BufferGeometry().setFromPoints([new Vector3(), new Vector3()]),
    new LineBasicMaterial({ color: TOOL_PALETTE.manipulate, transparent: true, opacity: 0.9 }),
  );
  // Its ends move every frame, so its bounding sphere is stale.
  line.frustumCulled = false;
  return hidden(name, line);
}

const overlay = (color: number, opacity: number) => ({ color, opacity, transparent: true, depthTest: false });

/** A unit box: its edges over everything, and translucent faces that show where it meets other surfaces. */
function ghostBox() {
  const box = new BoxGeometry();
  const faces = { ...overlay(TOOL_PALETTE.spawn, 0.3), depthTest: true, depthWrite: false };
  return new LineSegments(
    new EdgesGeometry(box),
    new LineBasicMaterial(overlay(TOOL_PALETTE.spawn, 0.9)),
  ).add(new Mesh(box, new MeshBasicMaterial(faces)));
}

/** The box edges of all spawns, points and zones, which have no visual of their own, as one geometry of line segments. */
function markerEdges(objects: Shared<MapData>['objects']): BufferGeometry {
  const unit = new EdgesGeometry(new BoxGeometry()).getAttribute('position');
  const markers = objects.filter(isMarker);
  const ends = new BufferAttribute(new Float32Array(markers.length * unit.count * 3), 3);
  let next = 0;
  for (const { position, size, yaw } of markers) {
    const [cos, sin] = [Math.cos(yaw), Math.sin(yaw)];
    for (let end = 0; end < unit.count; end++) {
      const x = unit.getX(end) * size[0];
      const y = unit.getY(end) * size[1];
      const z = unit.getZ(end) * size[2];
      ends.setXYZ(next++, position[0] + x * cos + z * sin, position[1] + y, position[2] - x * sin + z * cos);
    }
  }
  return new BufferGeometry().setAttribute('position', ends);
}

export class ViewportHelpers extends Group {
  readonly gravityBeam = beam('studio-gravity-beam');
  readonly destinationBeam = beam('studio-destination-beam');
  readonly transformPreview = hidden('transform-preview', new Group());
  readonly spawnPreview = hidden('spawn-preview', ghostBox(), 999);
  /** A ring of radius 1 on the ground plane. */
  readonly brushPreview = hidden(
    'brush-preview',
    new Mesh(
      new RingGeometry(0.97, 1, 64).rotateX(-Math.PI / 2),
      new MeshBasicMaterial({ ...overlay(TOOL_PALETTE.terrain, 0.8), side: DoubleSide }),
    ),
    1000,
  );
  readonly markers = new LineSegments(
    new BufferGeometry(),
    new LineBasicMaterial({ ...WITHOUT_DEPTH, color: MARKER_COLOR }),
  );
  grid: GridHelper | undefined;
  #gridSide = 0;
  #shownObjects: Shared<MapData>['objects'] | undefined;

  constructor() {
    super();
    this.add(this.markers, this.gravityBeam, this.destinationBeam);
    this.add(this.transformPreview, this.spawnPreview, this.brushPreview);
  }

  hidePreviews(): void {
    const { gravityBeam, destinationBeam, transformPreview, spawnPreview, brushPreview } = this;
    for (const preview of [gravityBeam, destinationBeam, transformPreview, spawnPreview, brushPreview])
      preview.visible = false;
  }

  /** Fits the grid and the markers to a map. */
  show({ bounds, objects }: Shared<MapData>, groundHeight: (x: number, z: number) => number): void {
    const { minX, maxX, minZ, maxZ } = bounds;
    const [x, z] = [(minX + maxX) / 2, (minZ + maxZ) / 2];
    this.#gridOf(Math.max(maxX - minX, maxZ - minZ)).position.set(
      x,
      groundHeight(x, z) + GRID_LIFT_METRES,
      z,
    );

    if (objects === this.#shownObjects) return;
    this.#shownObjects = objects;
    this.markers.geometry.dispose();
    this.markers.geometry = markerEdges(objects);
  }

  /** Also frees what others have added to the group. */
  override dispose(): void {
    super.dispose();
    this.removeFromParent();
    this.traverse((node) => {
      if (!(node instanceof Mesh || node instanceof Line)) return;
      node.geometry.dispose();
      for (const material of [node.material].flat()) material.dispose();
    });
  }

  #gridOf(side: number): GridHelper {
    if (this.grid && side === this.#gridSide) return this.grid;
    this.grid?.removeFromParent().dispose();
    this.grid = referenceGrid(side);
    this.#gridSide = side;
    this.add(this.grid);
    return this.grid;
  }
}
