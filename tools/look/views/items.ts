// Contact sheets of all items, and of the guns in first person.
import { decorateGun } from '#client/models/attachments/decorateGun.ts';
import { itemMesh } from '#client/models/items/itemMesh.ts';
import { buildItemModel, ITEM_MODELS } from '#client/models/items/itemModels.ts';
import { GUN_VIEWS, type GunView } from '#content/stock/gunViews.ts';
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import type { GunModelId } from '#content/stock/weaponMuzzles.ts';
import { recordKeys } from '#core/plainData.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { type Object3D, PerspectiveCamera } from '#scene/three.ts';
import { contactSheet, type SheetItem } from '../itemSheet.ts';
import type { View } from '../view.ts';

/**
 * Turns the stock items and gun models into lists of sheet cells and hands these to
 * `contactSheet`. A cell has a name, a `make` function that builds the model when called, and a
 * `from` that is either a viewpoint given as three numbers or a complete camera. `models` goes by
 * model id and `shown` by the kind of item, while `inHand` poses a gun before a first-person
 * camera. Guns therefore appear from several sides, at the hip, aimed and with attachments.
 */
const stock = Object.entries(ITEMS) as [string, ItemDefinition][];
const guns = recordKeys(GUN_VIEWS);

/** The world models of all items of some kinds. */
const shown = (from: Vector3Tuple, ...kinds: readonly ItemDefinition['kind'][]): SheetItem[] =>
  stock
    .filter(([, { kind }]) => kinds.includes(kind))
    .map(([id, def]) => ({ name: def.name, make: () => itemMesh({ id, def }), from }));

/**
 * Nothing is built here; each cell keeps a function, so listing the sheets costs no model
 * building.
 */
const models = (ids: readonly string[], from: Vector3Tuple): SheetItem[] =>
  ids.map((id) => ({ name: id, make: () => buildItemModel(id), from }));

/** A gun in first person, at the hip or aimed. */
function inHand(id: GunModelId, pose: 'hip' | 'ads', fitted: readonly string[] = []): SheetItem {
  const view: GunView = GUN_VIEWS[id];
  const make = (): Object3D => {
    // The scale and the position for the pose come from the gun's entry in `GUN_VIEWS`. An empty
    // `fitted` list gives the bare gun.
    const gun = decorateGun(buildItemModel(id), fitted);
    gun.scale.setScalar(view.scale);
    gun.position.set(...view[pose]);
    return gun;
  };
  // The camera stays at the origin looking along negative z, so the gun's position is its offset
  // from the eye. The aspect of 1.6 matches both cell sizes used with it, 640 by 400 and 480 by
  // 300; change them together.
  const from = new PerspectiveCamera(pose === 'hip' ? 72 : 45, 1.6, 0.1, 100);
  return { name: [id, ...fitted].join(' + '), make, from };
}

/** Guns with the attachments to show on them. */
const FITTED: readonly (readonly [GunModelId, ...string[]])[] = [
  ['fal', 'redDot', 'suppressor', 'foregrip', 'extendedMag'],
  ['fal', 'scope4x', 'compensator', 'laser'],
  ['glock', 'pistolDot', 'pistolSuppressor', 'pistolLight', 'pistolExtMag'],
  ['smg', 'redDot', 'pistolSuppressor', 'foregrip', 'smgExtMag'],
  ['revolver', 'pistolDot'],
  ['shotgun', 'redDot', 'laser'],
  ['lmg', 'redDot', 'foregrip'],
  ['dmr', 'redDot', 'suppressor', 'foregrip', 'extendedMag'],
  ['dmr', 'scope4x'],
  ['sniper50', 'redDot', 'sniperSuppressor', 'extendedMag'],
  ['ak', 'redDot', 'suppressor', 'foregrip', 'extendedMag'],
  ['m4', 'redDot', 'suppressor', 'foregrip', 'extendedMag'],
  ['rifle', 'redDot', 'suppressor', 'foregrip', 'extendedMag'],
];

const wide = [560, 280] as const;
const held = [640, 400] as const;

/**
 * The sheet of fitted guns gives two neighbouring cells to each entry, first from the side and
 * then aimed. With four columns that puts two entries on a row.
 */
const views: readonly View[] = [
  contactSheet('items-guns-left', models(guns, [-1, 0.15, 0.1]), 3, wide),
  contactSheet('items-guns-right', models(guns, [1, 0.25, -0.45]), 3, wide),
  contactSheet('items-guns-front', models(guns, [-0.35, 0.25, -1]), 5, [340, 300]),
  contactSheet('items-guns-shoulder', models(guns, [0.5, 0.6, 1]), 5, [340, 300]),
  contactSheet(
    'items-guns-hip',
    guns.map((id) => inHand(id, 'hip')),
    3,
    held,
  ),
  contactSheet(
    'items-guns-aimed',
    guns.map((id) => inHand(id, 'ads')),
    3,
    held,
  ),
  contactSheet(
    'items-guns-fitted',
    FITTED.flatMap(([id, ...fitted]) => [
      {
        name: [id, ...fitted].join(' + '),
        // `decorateGun` gets a newly built model each time, so attachments never pile up on a gun
        // shown in another cell.
        make: () => decorateGun(buildItemModel(id), fitted),
        from: [-1, 0.2, 0.2],
      },
      inHand(id, 'ads', fitted),
    ]),
    4,
    [480, 300],
  ),
  contactSheet(
    'items-hands',
    models(
      ITEM_MODELS.builtIn().filter((id) => !Object.hasOwn(GUN_VIEWS, id)),
      [-0.8, 0.5, 0.9],
    ),
    5,
    [340, 300],
  ),
  contactSheet(
    'items-things',
    shown([-0.5, 0.8, 0.9], 'ammo', 'plate', 'attachment', 'throwable'),
    7,
    [270, 250],
  ),
  contactSheet('items-clothes', shown([-0.4, 1, 0.8], 'clothing'), 7, [270, 250]),
];
export default views;
