import { Box3, Group, MathUtils, Mesh, Vector3 } from '#scene/three.ts';
import { itemMesh, type ShownItem } from '../items/itemMesh.ts';
import { PREVIEW_FOV_DEGREES, previewStage } from './previewStage.ts';

/** The size that a mesh without extent is framed at. */
const DEFAULT_SPAN_METRES = 0.3;
const MARGIN = 1.15;

/** By id, colour and footprint. The first request decides an icon's resolution. */
const icons = new Map<string, string>();

/** A PNG data URL that shows the item, in the proportions of its inventory footprint. */
export function itemIcon(item: ShownItem, cellPixels = 48): string {
  const [width, height] = item.def.size ?? [1, 1];
  const key = `${item.id}|${item.color ?? ''}|${width}x${height}`;
  const icon = icons.get(key) ?? drawIcon(item, width * cellPixels, height * cellPixels);
  icons.set(key, icon);
  return icon;
}

function drawIcon(item: ShownItem, width: number, height: number): string {
  const { renderer, camera, draw } = previewStage();
  const mesh = itemMesh(item);
  const bounds = new Box3().setFromObject(mesh);
  mesh.position.sub(bounds.getCenter(new Vector3()));
  const holder = new Group().add(mesh);
  // Flat items are seen from above, all others from the side.
  if (item.def.kind === 'ammo' || item.def.kind === 'clothing') holder.rotation.set(0.9, 0.6, 0);
  else holder.rotation.y = Math.PI / 2;

  const span = Math.max(...bounds.getSize(new Vector3())) || DEFAULT_SPAN_METRES;
  const viewHeightPerMetre = 2 * Math.tan(MathUtils.degToRad(PREVIEW_FOV_DEGREES / 2));
  camera.aspect = width / height;
  camera.position.set(0, 0, (MARGIN * span) / viewHeightPerMetre / Math.min(1, camera.aspect));
  camera.lookAt(0, 0, 0);
  camera.updateProjectionMatrix();
  renderer.setSize(width, height, false);
  draw(holder);
  mesh.traverse((node) => {
    if (node instanceof Mesh) node.geometry.dispose();
  });
  return renderer.domElement.toDataURL('image/png');
}
