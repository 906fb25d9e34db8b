import { BUILTIN_OBJECTS } from '#content/definitions/objects/objectDefinitions.ts';
import { ITEMS } from '#content/stock/items.ts';
import { OUTFITS } from '#content/stock/outfits.ts';
import { PACKAGE_ROWS, type PackageRows } from '#content/stock/packageRows.ts';
import { PROPS } from '#content/stock/props.ts';
import { VEHICLES, type VehicleType } from '#content/stock/vehicles.ts';
import {
  halfDiagonal,
  isSpawnableItem,
  itemEntry,
  objectEntry,
  propEntry,
  roleEntry,
  topOfHitBoxes,
} from './contentEntries.ts';
import type { NewSpawnEntry } from './spawnEntry.ts';

const ROWBOAT: NewSpawnEntry = {
  id: 'boat:rowboat',
  kind: 'boat',
  content: 'rowboat',
  label: 'Rowboat',
  category: 'Vehicles',
  radius: 3.6,
  height: 1.2,
};

/** The entries of the base content, in menu order. */
export const stockEntries = (): NewSpawnEntry[] => [
  ...Object.entries(BUILTIN_OBJECTS).map(([id, object]) => objectEntry(id, object)),
  ...stockRows(ITEMS, PACKAGE_ROWS.items)
    .filter(([, item]) => isSpawnableItem(item))
    .map(([id, item]) => itemEntry(id, item)),
  ...stockRows(PROPS, PACKAGE_ROWS.props).map(([type, prop]) => propEntry(type, prop)),
  { ...roleEntry('civilian', 'Civilian'), previewLook: { outfit: OUTFITS.civilian } },
  { ...roleEntry('vendor', 'Gun Vendor'), previewLook: { model: 'suit', outfit: OUTFITS.vendor } },
  ...Object.entries(VEHICLES).map(([id, vehicle]) => vehicleEntry(id, vehicle)),
  ROWBOAT,
];

/** The rows of a table that no package added. */
const stockRows = <Row>(table: Record<string, Row | undefined>, { owners }: PackageRows): [string, Row][] =>
  Object.entries(table).filter((row): row is [string, Row] => !owners.has(row[0]));

const vehicleEntry = (id: string, { name, hitBoxes }: VehicleType): NewSpawnEntry => ({
  id: `vehicle:${id}`,
  kind: 'vehicle',
  content: id,
  label: name,
  category: 'Vehicles',
  radius: Math.max(...hitBoxes.map(({ w, l }) => halfDiagonal(w, l))),
  height: topOfHitBoxes(hitBoxes),
});
