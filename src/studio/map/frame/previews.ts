// What follows the aim in every frame: the spawn ghost, the brush ring, the gravity beams and the move preview.
import { input } from '#client/input/deviceInput.ts';
import { type CreatorMode, TOOL_PALETTE } from '#content/documents/creatorTool.ts';
import {
  type Box,
  placementWithHeight,
  selectionPreview,
  transformProblem,
} from '#game/sandbox/workflow/transformPreview.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import {
  BoxGeometry,
  type BufferGeometry,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  type Vector3,
} from '#scene/three.ts';
import { gunPose } from '#simulation/combat/weapons/gunPose.ts';
import { members, selectedObject } from '../editing/selection.ts';
import { isAltHeld } from '../input/mouse.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import { expansionPoint, picked, surfaceHit, terrainHit } from '../picking/aim.ts';
import { placement } from '../tools/snapping.ts';
import { spawnObject } from '../tools/spawnObject.ts';
import type { ViewportHelpers } from '../viewport/viewportHelpers.ts';

const RING_LIFT_METRES = 0.06;
const DEFAULT_RING_RADIUS_METRES = 6;

const isUsing = ({ testing, dialog, tool }: MapWorkshop, mode: CreatorMode): boolean =>
  !testing && !dialog && tool.mode === mode;

function show(helper: Object3D, color: number): void {
  helper.visible = true;
  helper.traverse((part) =>
    (part as Partial<Mesh<BufferGeometry, MeshBasicMaterial>>).material?.color.setHex(color),
  );
}

function placeBox(unitBox: Object3D, { position, size, yaw }: Box): void {
  unitBox.position.fromArray(position);
  unitBox.scale.fromArray(size);
  unitBox.rotation.y = yaw;
}

export function updatePreviews(workshop: MapWorkshop): void {
  const { helpers } = workshop;
  if (!helpers) return;
  updateGhost(workshop, helpers);
  updateBrushRing(workshop, helpers);
  updateGravity(workshop, helpers);
}

function updateGhost(workshop: MapWorkshop, { spawnPreview: ghost }: ViewportHelpers): void {
  ghost.visible = false;
  const hit = isUsing(workshop, 'spawn') ? surfaceHit(workshop) : undefined;
  if (!hit) return;
  try {
    const { object } = spawnObject(workshop, hit, isAltHeld(), 'preview');
    placeBox(ghost, object);
    show(
      ghost,
      TOOL_PALETTE[transformProblem([object], workshop.document.data.bounds) ? 'invalid' : 'spawn'],
    );
  } catch {
    // A click says what is wrong with the asset or its settings.
  }
}

function updateBrushRing(workshop: MapWorkshop, { brushPreview: ring }: ViewportHelpers): void {
  ring.visible = false;
  if (!isUsing(workshop, 'terrain')) return;
  const { brush, radius } = workshop.terrain;
  const point = brush === 'extend' ? expansionPoint(workshop) : terrainHit(workshop)?.point;
  if (!point) return;
  ring.position.copy(point).y += RING_LIFT_METRES;
  ring.scale.setScalar(radius || DEFAULT_RING_RADIUS_METRES);
  show(ring, TOOL_PALETTE.terrain);
}

function updateGravity(workshop: MapWorkshop, helpers: ViewportHelpers): void {
  const { gravityBeam, destinationBeam, transformPreview } = helpers;
  for (const helper of [gravityBeam, destinationBeam, transformPreview]) helper.visible = false;
  workshop.transformPreview = [];
  const object = selectedObject(workshop);
  const player = workshop.world?.player;
  if (!isUsing(workshop, 'manipulate') || !input.looking || !object || !player) return;
  const { muzzle } = gunPose(player, 'first');
  showBeam(gravityBeam, muzzle, object.position, TOOL_PALETTE.manipulate);
  const hit = surfaceHit(workshop);
  if (!hit) return;

  const { previewTurn: turn, previewHeight: height } = workshop;
  const { objects, bounds } = workshop.document.data;
  const ids = members(workshop);
  const target = ids.includes(picked(workshop, hit) ?? '')
    ? object.position
    : placement(workshop, hit, { size: object.size, yaw: object.yaw + turn }, isAltHeld());
  const copies = selectionPreview(objects, ids, object.id, target, turn, height);
  const isValid = !transformProblem(copies, bounds);
  if (isValid) workshop.transformPreview = copies;
  const color = TOOL_PALETTE[isValid ? 'manipulate' : 'invalid'];
  showBeam(destinationBeam, muzzle, placementWithHeight(target, height), color);
  showBoxes(transformPreview, copies, color);
}

function showBeam(
  beam: ViewportHelpers['gravityBeam'],
  from: Vector3,
  to: Box['position'],
  color: number,
): void {
  const ends = beam.geometry.getAttribute('position');
  ends.setXYZ(0, from.x, from.y, from.z).setXYZ(1, to[0], to[1], to[2]).needsUpdate = true;
  show(beam, color);
}

function showBoxes(group: Object3D, copies: readonly Box[], color: number): void {
  for (const surplus of group.children.slice(copies.length)) releaseVisual(surplus.removeFromParent());
  for (const [index, copy] of copies.entries()) {
    let box = group.children[index];
    if (!box) {
      // The offset keeps an unmoved box from z-fighting with its object.
      const look = {
        transparent: true,
        opacity: 0.25,
        depthWrite: false,
        polygonOffset: true,
        polygonOffsetUnits: -4,
      };
      box = new Mesh(new BoxGeometry(), new MeshBasicMaterial(look));
      group.add(box);
    }
    placeBox(box, copy);
  }
  show(group, color);
}
