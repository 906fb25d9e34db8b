import { TOOL_PALETTE } from '#content/documents/creatorTool.ts';
import {
  BoxGeometry,
  BufferGeometry,
  Line,
  LineBasicMaterial,
  Mesh,
  MeshBasicMaterial,
  Vector3,
} from '#scene/three.ts';

export interface ToolVisuals {
  /** Placement preview: a unit box. */
  readonly preview: Mesh<BoxGeometry, MeshBasicMaterial>;
  /** Two-point lines: from the tool to the held object, and on to its destination. */
  readonly beam: Line<BufferGeometry, LineBasicMaterial>;
  readonly destinationBeam: Line<BufferGeometry, LineBasicMaterial>;
}

/** Creates a tool's preview visuals, initially hidden. */
export function toolVisuals(): ToolVisuals {
  const preview = new Mesh(
    new BoxGeometry(1, 1, 1),
    new MeshBasicMaterial({
      ...{ color: TOOL_PALETTE.spawn, wireframe: true },
      ...{ transparent: true, opacity: 0.3, depthWrite: false },
    }),
  );
  const visuals = { preview, beam: beam(), destinationBeam: beam() };
  for (const visual of Object.values(visuals)) visual.visible = false;
  return visuals;
}

const beam = (): ToolVisuals['beam'] =>
  new Line(
    new BufferGeometry().setFromPoints([new Vector3(), new Vector3()]),
    new LineBasicMaterial({ color: TOOL_PALETTE.manipulate }),
  );
