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
  /** The box of what would be placed, one metre large. */
  readonly preview: Mesh<BoxGeometry, MeshBasicMaterial>;
  /** Between two points: from the tool to what it holds, and to where that is going. */
  readonly beam: Line<BufferGeometry, LineBasicMaterial>;
  readonly destinationBeam: Line<BufferGeometry, LineBasicMaterial>;
}

/** What a tool shows of what it would do; all of it hidden at first. */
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
