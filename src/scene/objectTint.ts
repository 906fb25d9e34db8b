import { isColor } from '#core/checks.ts';
import { Color, type Material, type Object3D } from './three.ts';

/** The colours that tinted materials were made with. */
const authored = new WeakMap<Material, Color>();
/** The tint last applied to each visual. */
const tints = new WeakMap<Object3D, number | null>();
const filter = new Color();

/** The tint itself; throws when it is neither a colour nor null, which stands for none. */
export function objectTint(value: unknown): number | null {
  if (value === null || isColor(value)) return value;
  throw new Error('Object render tint must be null or a color 0x000000–0xffffff');
}

/** Multiplies the colours that a visual was made with. A new tint replaces the last. */
export function applyObjectTint(visual: Object3D, tint: number | null): void {
  tints.set(visual, tint);
  visual.traverse((node: Object3D & { material?: Material | Material[] }) => {
    for (const material of [node.material ?? []].flat()) tintMaterial(material, tint);
  });
}

/** Applies a visual's current tint to the meshes that were added since. */
export const refreshObjectTint = (visual: Object3D): void =>
  applyObjectTint(visual, tints.get(visual) ?? null);

function tintMaterial(material: Material & { color?: unknown }, tint: number | null): void {
  const { color } = material;
  if (!(color instanceof Color) || (tint === null && !authored.has(material))) return;
  const original = authored.get(material) ?? color.clone();
  authored.set(material, original);
  color.copy(original);
  if (tint !== null) color.multiply(filter.set(tint));
}
