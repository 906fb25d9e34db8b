// Registry of held item models, keyed by the model id that items name.
import {
  CREATOR_MODES,
  type CreatorMode,
  TOOL_MODELS,
  TOOL_PALETTE,
} from '#content/documents/creatorTool.ts';
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { WEAPON_MODELS } from '#content/stock/weaponModels.ts';
import { type GunModelId, WEAPON_MUZZLES } from '#content/stock/weaponMuzzles.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { Group, Mesh, MeshBasicMaterial, Object3D } from '#scene/three.ts';
import { isWeaponModelBroken, weaponModel } from '#scene/weaponModels.ts';
import { GUN_MOUNTS, recordMounts } from '../attachments/mounts.ts';
import type { ItemMeshBuilder } from '../meshBuilder/itemMeshBuilder.ts';
import { GUN_MODELS } from './guns/gunModels.ts';
import { bat, katana, knife } from './handheld/melee.ts';
import { grenade, smokeGrenade } from './handheld/thrown.ts';
import { cash, healTool, radio, sandboxToolModel } from './handheld/tools.ts';

/** Creates a new model: metres, front to −z, grip near the origin. The caller disposes its geometry. */
type ItemModelBuilder = () => Group;

const piece = (make: () => ItemMeshBuilder) => () => [make().build()];
const tool = (mode: CreatorMode) => () => sandboxToolModel(TOOL_PALETTE[mode]);

const PARTS: ReadonlyMap<string, () => Object3D[]> = new Map([
  ...Object.entries(GUN_MODELS),
  ...Object.entries({
    grenade: piece(grenade),
    smokeGrenade: piece(smokeGrenade),
    knife: piece(knife),
    bat: piece(bat),
    katana: piece(katana),
    radio: piece(radio),
    healTool: piece(healTool),
    cash: piece(cash),
    creatorTool: tool('spawn'),
  }),
  ...CREATOR_MODES.map((mode) => [TOOL_MODELS[mode], tool(mode)] as const),
]);

const isGun = (id: string): id is GunModelId => Object.hasOwn(WEAPON_MUZZLES, id);

/** Cache of models to clone, so that equipping a gun doesn't stall a frame. */
const templates = new Map<string, Group>();

function templateOf(id: string, parts: () => Object3D[]): Group {
  const known = templates.get(id);
  if (known) return known;
  const template = new Group().add(...parts());
  if (isGun(id)) {
    const [x, y, z] = WEAPON_MUZZLES[id];
    const muzzle = new Object3D();
    muzzle.name = 'muzzle';
    muzzle.position.set(x, y, z);
    template.add(muzzle);
  }
  templates.set(id, template);
  return template;
}

function instantiate(template: Group): Group {
  const copy = template.clone();
  copy.traverse((node) => {
    if (!(node instanceof Mesh)) return;
    node.geometry = node.geometry.clone();
    // A tool's glow is the only material that is not shared between instances.
    if (node.material instanceof MeshBasicMaterial) node.material = node.material.clone();
  });
  return copy;
}

/** Stands in for a package's gun whose file could not be loaded. */
const fallbackGun = (preset?: unknown): GunModelId =>
  preset === 'pistol' ? 'glock' : preset === 'launcher' ? 'rpg' : 'm4';

/** The built-in models, and those that packages registered for their guns. */
export const ITEM_MODELS = {
  get(id: string | undefined): ItemModelBuilder | undefined {
    if (id === undefined) return undefined;
    if (Object.hasOwn(WEAPON_MODELS, id)) {
      return isWeaponModelBroken(id) ? ITEM_MODELS.get(fallbackGun()) : () => weaponModel(id);
    }
    const parts = PARTS.get(id);
    if (!parts) return undefined;
    return () => {
      const model = instantiate(templateOf(id, parts));
      if (isGun(id)) recordMounts(model, GUN_MOUNTS[id]);
      return model;
    };
  },
  /** Ids of the built-in models. */
  builtIn: (): string[] => [...PARTS.keys()],
};

/** The model's authored transform in gun space; validated when the gun is registered. */
interface ModelTransform {
  readonly scale: number;
  /** Radians. */
  readonly rotation: Vector3Tuple;
  /** Metres. */
  readonly offset: Vector3Tuple;
}

/** Builds the model with this id and applies the item's model transform. Throws for an unknown id. */
export function buildItemModel(id: string, definition?: ItemDefinition): Group {
  const build = ITEM_MODELS.get(id);
  if (!build) throw new Error(`Unknown item model: ${id}`);
  const weapon = definition?.kind === 'gun' ? definition.weapon : undefined;
  // The transform was authored for the missing file's units and axes.
  if (isWeaponModelBroken(id)) return buildItemModel(fallbackGun(weapon?.preset));
  const model = build();
  const transform = weapon?.modelTransform as ModelTransform | undefined;
  if (!transform) return model;
  model.scale.multiplyScalar(transform.scale);
  model.rotation.set(...transform.rotation);
  const [x, y, z] = transform.offset;
  model.position.x += x;
  model.position.y += y;
  model.position.z += z;
  return new Group().add(model);
}
