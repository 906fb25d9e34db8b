// A contact sheet of props, objects, doors, projectiles and pickups.
import { WorldVisuals } from '#client/presentation/visuals/worldVisuals.ts';
import { objectDefinition } from '#content/definitions/objects/objectDefinition.ts';
import { BUILTIN_OBJECTS } from '#content/definitions/objects/objectDefinitions.ts';
import type { ItemDefinition } from '#content/stock/items/itemDefinition.ts';
import { ITEMS } from '#content/stock/items.ts';
import { PROPS } from '#content/stock/props.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { Group, Mesh, type Object3D } from '#scene/three.ts';
import type { DoorDefinition } from '#simulation/doors/doorRecord.ts';
import { contactSheet, type SheetItem } from '../itemSheet.ts';

const visuals = new WorldVisuals(new Group());
/**
 * Says that it is loaded but has no model of any name, so visuals that ask it first are left to
 * build their own shapes.
 */
const models = { has: () => false, isLoaded: () => true, instance: () => new Group() };
const from: Vector3Tuple = [-0.7, 0.5, 1];

const props = Object.entries(PROPS).flatMap(([type, def]): SheetItem[] => {
  // A type without a definition yields an empty list, which flatMap drops from the sheet.
  if (!def) return [];
  const make = (): Object3D => {
    // Asks for room for one instance and takes just its geometry and material. A plain Mesh draws
    // once by itself, with no instance count or matrix to set.
    const { geometry, material } = visuals.propMesh(type, def, 1).mesh;
    return new Mesh(geometry, material);
  };
  return [{ name: type, make, from }];
});

const objects = Object.entries(BUILTIN_OBJECTS)
  .filter(([id]) => id !== 'engine.trigger')
  .flatMap(([id, authored]): SheetItem[] => {
    const definition = objectDefinition(authored);
    // Returns a maker and builds nothing yet; the object is made when the sheet calls make.
    const shown = (on: boolean) => () => visuals.object({ definition, on }, models);
    const off = { name: id, make: shown(false), from };
    // An object with a light fills two places, off and on; any other fills one.
    return definition.components.light ? [off, { name: `${id}, on`, make: shown(true), from }] : [off];
  });

const door = (name: string, color: number, size: Vector3Tuple, properties = {}): SheetItem => {
  // Holds only the fields listed here, which is why it is cast by way of unknown. If visuals.door
  // comes to read another field, the type checker will not notice that it is absent.
  const def = { id: name, type: 'door', position: [0, 0, 0], size, yaw: 0, color, properties };
  return { name, make: () => visuals.door(def as unknown as DoorDefinition, undefined, models), from };
};

const flying = ['rock', 'grenade', 'shell', 'rocket', 'bomb', 'unknown'].map(
  (kind): SheetItem => ({ name: kind, make: () => visuals.projectile(kind), from }),
);

const pickup = (id: string, ring: boolean): SheetItem => {
  // The cast hides a lookup that may fail, so each id passed in must be a key of ITEMS.
  const def = ITEMS[id] as ItemDefinition;
  return {
    name: `${id}${ring ? ', afloat' : ', fallen'}`,
    // The same definition is drawn with and without its ring, and the name tells the two apart.
    make: () => visuals.pickup({ id, def }, ring),
    from,
  };
};

export default contactSheet(
  'props',
  [
    ...props,
    ...objects,
    door('door', 0x8a5a34, [1, 2.1, 0.07]),
    door('door, hinge right', 0x2f5f8a, [0.9, 2, 0.06], { hinge: 'right' }),
    door('hatch', 0x6f7a5a, [0.7, 0.7, 0.05]),
    ...flying,
    ...['rifle', 'glock', 'radio', 'jeans', 'daypack'].flatMap((id) => [pickup(id, true), pickup(id, false)]),
  ],
  7,
  [270, 260],
);
