// Builds the model that an entry's thumbnail shows: the same one as in the world.
import { ITEMS } from '#content/stock/items.ts';
import type { Outfit } from '#content/stock/outfits.ts';
import { PROPS } from '#content/stock/props.ts';
import type { StockVehicleKind } from '#content/stock/vehicleTypes.ts';
import { WEAPON_MODELS } from '#content/stock/weaponModels.ts';
import type { BrowserEntry } from '#game/sandbox/catalog/spawnEntry.ts';
import { releaseVisual } from '#scene/releaseVisual.ts';
import { Box3, Group, type Object3D, Vector3 } from '#scene/three.ts';
import { rollOutfit, type WornLook, wornLook } from '#simulation/inventory/dressing.ts';
import { STANDING } from '../../characters/clips/animationState.ts';
import { proceduralBodyModel } from '../../characters/creatureBody.ts';
import { makeCharacterModel } from '../../characters/makeCharacterModel.ts';
import { itemMesh } from '../../items/itemMesh.ts';
import { doorLeaf } from '../../objects/doorLeaf.ts';
import { objectShape } from '../../objects/objectShape.ts';
import { propShape } from '../../objects/propShape.ts';
import { rowboat } from '../../vehicles/rowboat.ts';
import { VEHICLE_MODELS } from '../../vehicles/vehicleModels.ts';
import { disposeGeometry } from '../previewStage.ts';
import { assemblyModel, assetModel, objectModel, type ThumbnailModel } from './loadedModels.ts';

const SHIRT_COLOR = 0x7899aa;
const VEHICLE_COLOR = 0x789c73;
const BOAT_COLORS = { wood: 0x89664c, trim: 0xc6baa1 };
const SHAPE_COLOR = 0x8a9aa6;
/** Held items point down −Z; this turns their side to the camera. */
const HELD_ITEM_YAW_RADIANS = -1;
/** An item lies flat if its height is below this fraction of its length. It is tilted to show its top. */
const FLAT_RATIO = 0.3;
/**
 * Rotations about x, y and z.
 */
const FLAT_ITEM_RADIANS = [0.8, 0.6, 0] as const;

/** Rejects if the model can't be built or loaded. */
export async function buildThumbnailModel(entry: BrowserEntry): Promise<ThumbnailModel> {
  const { content = '', previewAssembly, previewModel, previewAsset } = entry;
  // Explicit preview sources win over the entry's kind, in this order: assembly, model, asset. An
  // item with a `previewAsset` is therefore loaded from that file and never reaches the `switch`.
  if (previewAssembly) return assemblyModel(previewAssembly, entry.previewModels);
  if (previewModel) return objectModel(previewModel);
  if (previewAsset) return assetModel(previewAsset);
  switch (entry.kind) {
    case 'asset':
      return assetModel(content);
    case 'item':
      return itemModel(content);
    case 'npc':
      return characterModel(entry);
    case 'vehicle':
      // Checks own keys only, so that an inherited name such as `toString` isn't taken for a
      // vehicle. The cast below relies on this.
      if (!Object.hasOwn(VEHICLE_MODELS, content)) throw new Error(`No stock model for ${content}`);
      return procedural(VEHICLE_MODELS[content as StockVehicleKind](VEHICLE_COLOR).group);
    case 'boat':
      return procedural(rowboat(BOAT_COLORS).group);
    default:
      return procedural(plainShape(entry));
  }
}

/** Procedural models own their geometry and share their materials. */
const procedural = (root: Object3D): ThumbnailModel => ({ root, dispose: () => disposeGeometry(root) });

/**
 * Measures the item before turning it, then picks a pose from its kind and proportions, and
 * finally a way of freeing it that depends on who owns the materials.
 */
function itemModel(id: string): ThumbnailModel {
  const def = ITEMS[id];
  if (!def) throw new Error(`Unknown item: ${id}`);
  const root = new Group().add(itemMesh({ id, def }));
  // Must come before any rotation, which would change the measured width, height and depth.
  const { x: width, y: height, z: depth } = new Box3().setFromObject(root).getSize(new Vector3());
  if (def.kind === 'clothing' || def.kind === 'plate') {
    // A vest is tilted whatever its size. Other clothing and plates depend on the ratio: at 0.5
    // wide and 0.4 deep the limit is 0.3 × 0.5 = 0.15, so a height of 0.1 is tilted and 0.2 stays
    // upright.
    const liesFlat = def.equip === 'vest' || height < FLAT_RATIO * Math.max(width, depth);
    // With this order the tilt about x applies first and the turn about the vertical axis second,
    // so the item's top leans towards its own front before it is turned.
    if (liesFlat) root.rotation.set(...FLAT_ITEM_RADIANS, 'YXZ');
  } else if (depth > width && def.kind !== 'ammo') root.rotation.y = HELD_ITEM_YAW_RADIANS;
  // Items with an entry in `WEAPON_MODELS` are released together with their materials. For the
  // others only the geometry is freed, because their materials are shared with models still in
  // use.
  const ownsMaterials = WEAPON_MODELS[def.model ?? ''] !== undefined;
  return ownsMaterials ? { root, dispose: () => releaseVisual(root) } : procedural(root);
}

/**
 * A `previewBody` with a visual decides the picture alone; the model id and look are then ignored.
 */
function characterModel({ modelId, previewBody, previewLook = {} }: BrowserEntry): ThumbnailModel {
  if (previewBody?.visual) return procedural(proceduralBodyModel(previewBody.visual).group);
  const look = previewLook.outfit && lookOf(previewLook.outfit);
  // `previewLook.model` may be one id or a list. Flattening handles both and takes the first, or
  // undefined if there is none. The entry's own `modelId` comes first.
  const model = makeCharacterModel(SHIRT_COLOR, [], modelId ?? [previewLook.model].flat()[0]);
  if (look) model.setLook(look);
  // A step of no time puts the model in its standing pose, as no animation frames follow before
  // the picture is taken.
  model.updateAnimation?.(0, STANDING, 0);
  const { group } = model;
  // Prefers the model's own `dispose`, and falls back to freeing the geometry.
  return { root: group, dispose: () => (model.dispose ? model.dispose() : disposeGeometry(group)) };
}

/** Rolls the outfit the same way every time. */
function lookOf(outfit: Outfit): WornLook {
  const clothes = rollOutfit(outfit, () => 0.5, SHIRT_COLOR);
  // Slots are keyed by where an item is worn, so if two rolled items share a slot, the later one
  // replaces the earlier.
  return wornLook({ slots: Object.fromEntries(clothes.map((item) => [item.def.equip, item])) }, {});
}

/**
 * Tries an object definition without a door first, then a door, then a prop. The door takes its
 * size and colour from the entry, not from the object definition.
 */
function plainShape({ content = '', size, color, previewObject }: BrowserEntry): Object3D {
  if (previewObject && !previewObject.components.door) return objectShape(previewObject).build();
  if (previewObject || content === 'door') {
    return doorLeaf({ size: [...(size ?? [1, 2.2, 0.3])], color: color ?? SHAPE_COLOR }).build();
  }
  const prop = PROPS[content];
  // The order of the properties sets the precedence. The prop's own mass overrides the 0, while
  // size and colour follow the spread so that the entry's values win over the prop's. Content that
  // isn't in `PROPS` gets a size of 1 × 1 × 0.3 and the default colour, unless the entry gives its
  // own.
  return propShape(content, {
    mass: 0,
    ...prop,
    size: size ?? prop?.size ?? [1, 1, 0.3],
    color: color ?? prop?.color ?? SHAPE_COLOR,
  }).build();
}
