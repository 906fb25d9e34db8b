import { isFiniteNumber } from '#core/checks.ts';
import { type CatalogRecord, packageKey } from './catalogRecord.ts';

/** English uses the root collation and is available everywhere; the host's locale would make the order vary. */
const { compare } = new Intl.Collator('en');

const orderOf = ({ order }: CatalogRecord): number => (isFiniteNumber(order) ? order : 100);

/** Sorts packages by `order`, then by key. */
export const byLoadOrder = (a: CatalogRecord, b: CatalogRecord): number =>
  orderOf(a) - orderOf(b) || compare(packageKey(a), packageKey(b));
