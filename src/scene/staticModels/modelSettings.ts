import type { ModelKit, ModelSettings, SurfaceEffect } from '#content/stock/models.ts';
import { ownValue } from '#core/plainData.ts';

/** The table of model kits, whether stock or from packages. */
export interface ModelTable {
  readonly base: string;
  readonly kits: Readonly<Record<string, ModelKit>>;
  readonly overrides: Readonly<Record<string, ModelSettings | undefined>>;
  readonly roads: Readonly<Record<string, string>>;
  readonly sets: Readonly<Record<string, readonly string[]>>;
}

export interface ResolvedModelSettings extends ModelSettings {
  readonly dir: string;
  readonly scale: number;
  readonly collide: boolean;
  readonly effect: SurfaceEffect;
  readonly footprintCell: number;
  readonly minHeight: number;
  readonly fineCollision: boolean;
  readonly foliage: boolean;
  /** The address of the model's file. */
  readonly file: string;
}

/** The settings of a model ("kit/file"): its own row over its kit's over the defaults. */
export function modelSettings(models: ModelTable, id: string): ResolvedModelSettings {
  const slash = id.indexOf('/');
  const kitId = slash < 0 ? id : id.slice(0, slash);
  const kit = ownValue(models.kits, kitId);
  if (!kit) throw new Error(`Model kit "${kitId}" is not in MODELS.kits (model ${id})`);
  return {
    scale: 1,
    collide: true,
    effect: 'stone',
    footprintCell: 0.25,
    minHeight: 0.35,
    fineCollision: false,
    foliage: false,
    ...kit,
    ...ownValue(models.overrides, id),
    file: `${models.base}${kit.dir}/${id.slice(slash + 1)}.glb`,
  };
}
