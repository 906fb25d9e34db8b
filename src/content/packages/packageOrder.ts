import { type CatalogRecord, packageKey } from './catalogRecord.ts';

/** English sorts by the root rules and is known to every host; the host's own language would sort differently. */
const { compare } = new Intl.Collator('en');

const orderOf = ({ order }: CatalogRecord): number =>
  typeof order === 'number' && Number.isFinite(order) ? order : 100;

/** Packages by their `order`, and by name where that is the same. */
export const byLoadOrder = (a: CatalogRecord, b: CatalogRecord): number =>
  orderOf(a) - orderOf(b) || compare(packageKey(a), packageKey(b));
