import type { SurfaceEffect } from './staticModel.ts';

/** What a model kit or a single model may say about its files. */
export interface ModelSettingsRow {
  /** File units to metres. */
  scale?: number;
  /** False lets people walk and bullets fly through. */
  collide?: boolean;
  effect?: SurfaceEffect;
  /** Metres a sample of the footprint. */
  footprintCell?: number;
  /** What rises less above the ground is walked over (metres). */
  minHeight?: number;
}

/** The table of model kits: where their files lie and what they are named sets of. */
export interface ModelTable {
  base: string;
  kits: Readonly<Record<string, ModelSettingsRow & { dir: string }>>;
  overrides: Readonly<Record<string, ModelSettingsRow>>;
  roads: Readonly<Record<string, string>>;
  sets: Readonly<Record<string, readonly string[]>>;
}

export interface ModelSettings extends ModelSettingsRow {
  dir: string;
  scale: number;
  collide: boolean;
  effect: SurfaceEffect;
  /** The address of the model's file. */
  file: string;
}

/** The settings of a model ("kit/file"): its own row over its kit's over the defaults. */
export function modelSettings(models: ModelTable, id: string): ModelSettings {
  const slash = id.indexOf('/');
  const kitName = id.slice(0, Math.max(slash, 0));
  const kit = Object.hasOwn(models.kits, kitName) ? models.kits[kitName] : undefined;
  if (!kit) throw new Error(`Model kit "${kitName}" is not in MODELS.kits (model ${id})`);
  const own = Object.hasOwn(models.overrides, id) ? models.overrides[id] : undefined;
  return {
    scale: 1,
    collide: true,
    effect: 'stone',
    ...kit,
    ...own,
    file: `${models.base}${kit.dir}/${id.slice(slash + 1)}.glb`,
  };
}
