import { TOOL_PALETTE } from '#content/documents/creatorTool.ts';
import {
  BoxGeometry,
  BufferGeometry,
  EdgesGeometry,
  Line,
  LineBasicMaterial,
  LineSegments,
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
      color: TOOL_PALETTE.spawn,
      wireframe: true,
      transparent: true,
      opacity: 0.3,
      depthWrite: false,
    }),
  );
  // The box alone is too faint on a bright street, and its base is in the ground. The outline shares its colour object.
  const outline = new LineSegments(
    new EdgesGeometry(preview.geometry),
    new LineBasicMaterial({ transparent: true, depthTest: false }),
  );
  outline.material.color = preview.material.color;
  // After the water, which would cover it.
  outline.renderOrder = 1;
  // Without it, colour-blind players can't see the green lines on such a street.
  const shade = new Mesh(
    new BoxGeometry(1, 1, 1),
    new MeshBasicMaterial({
      color: 0,
      transparent: true,
      opacity: 0.3,
      depthWrite: false,
      // Where a wall stands already, its faces and these would flicker.
      polygonOffset: true,
      polygonOffsetFactor: 1,
      polygonOffsetUnits: 1,
    }),
  );
  preview.add(shade, outline);
  const visuals = { preview, beam: beam(), destinationBeam: beam() };
  for (const visual of Object.values(visuals)) Object.assign(visual, { name: 'toolPreview', visible: false });
  return visuals;
}

/** Colours the faces of the preview, around what the tool holds, or only its edges, which need the shade. */
export function fillPreview(
  { material, children: [shade] }: ToolVisuals['preview'],
  isFilled: boolean,
): void {
  material.wireframe = !isFilled;
  if (shade) shade.visible = !isFilled;
}

function beam(): ToolVisuals['beam'] {
  const line = new Line(
    new BufferGeometry().setFromPoints([new Vector3(), new Vector3()]),
    new LineBasicMaterial({ color: TOOL_PALETTE.manipulate }),
  );
  // Its ends move every frame, so a cached bounding sphere would cull it.
  line.frustumCulled = false;
  return line;
}

/** Shows a beam between two points, in a 0xRRGGBB colour. */
export function showBeam(line: ToolVisuals['beam'], from: Vector3, to: Vector3, color: number): void {
  const ends = line.geometry.getAttribute('position');
  ends.setXYZ(0, from.x, from.y, from.z);
  ends.setXYZ(1, to.x, to.y, to.z);
  ends.needsUpdate = true;
  line.material.color.setHex(color);
  line.visible = true;
}
