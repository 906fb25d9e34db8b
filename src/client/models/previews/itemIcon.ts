import { Box3, Group, MathUtils, type Object3D, Vector3 } from '#scene/three.ts';
import { itemMesh, type ShownItem } from '../items/itemMesh.ts';
import { disposeGeometry, PREVIEW_FOV_DEGREES, previewStage } from './previewStage.ts';

const MARGIN = 1.15;
const EMPTY_SPAN_METRES = 0.3;

/** Seen from above. */
const FLAT_KINDS = new Set(['ammo', 'clothing', 'plate']);

const icons = new Map<string, string>();

/**
 * A picture of an item in the shape of its grid footprint, as a PNG data URL. Cached by id, colour and footprint. Empty if
 * it can't be drawn, as where the browser grants no second rendering context.
 */
export function itemIcon(item: ShownItem, cellPixels = 48): string {
  const [columns, rows] = item.def.size ?? [1, 1];
  const key = `${item.id}|${item.color ?? ''}|${columns}x${rows}`;
  let icon = icons.get(key);
  if (icon === undefined) {
    try {
      icon = drawIcon(item, columns * cellPixels, rows * cellPixels);
    } catch (failure) {
      console.warn(`The item "${item.id}" has no icon:`, failure);
      icon = '';
    }
    if (icon === undefined) return '';
    icons.set(key, icon);
  }
  return icon;
}

/** Undefined while the graphics have failed, until the browser restores them. */
function drawIcon(item: ShownItem, width: number, height: number): string | undefined {
  const stage = previewStage();
  if (stage.renderer.getContext().isContextLost()) return undefined;
  const turned = new Group().add(itemMesh(item));
  const isFlat = FLAT_KINDS.has(item.def.kind);
  // Item models point down −Z, so a quarter turn shows them from the side.
  if (isFlat) turned.rotation.set(0.9, width > 2 * height ? 0 : 0.6, 0);
  else turned.rotation.y = Math.PI / 2;
  const model = new Group().add(turned);
  const lying = boundsOf(model).getSize(new Vector3());
  // Aligns the model's long side with the footprint's.
  if (!isFlat && (lying.x - lying.y) * (width - height) < 0) model.rotation.z = -Math.PI / 2;

  const bounds = boundsOf(model);
  model.position.sub(bounds.getCenter(new Vector3()));
  const size = bounds.getSize(new Vector3());
  const span = Math.max(size.y, (size.x * height) / width) || EMPTY_SPAN_METRES;
  const distance = (MARGIN * span) / (2 * Math.tan(MathUtils.degToRad(PREVIEW_FOV_DEGREES / 2)));
  // Small items would cross the near plane.
  const scaled = new Group().add(model);
  scaled.scale.setScalar(1 / span);
  stage.camera.position.set(0, 0, (distance + size.z / 4) / span);
  stage.camera.lookAt(0, 0, 0);
  stage.draw(scaled, width, height);
  disposeGeometry(model);
  return stage.renderer.domElement.toDataURL('image/png');
}

const boundsOf = (model: Object3D): Box3 => new Box3().setFromObject(model, true);
