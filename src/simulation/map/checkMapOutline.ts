import { assert } from '#core/checks.ts';
import { fieldsOf, isRecord } from '#core/plainData.ts';
import { SpatialHash } from '#core/spatialHash.ts';
import { itemsOf, type MapOutline } from './mapOutline.ts';

type Test = (value: unknown) => boolean;

const isFunction: Test = (value) => typeof value === 'function';
const hasNumbers =
  (...names: string[]): Test =>
  (value) =>
    isRecord(value) && names.every((name) => Number.isFinite(value[name]));
const listOf =
  (isItem: Test): Test =>
  (value) =>
    Array.isArray(value) && value.every(isItem);
/** The game's own indexes hold valid items. */
const indexOf =
  (isItem: Test): Test =>
  (value) =>
    value instanceof SpatialHash ||
    ((Array.isArray(value) || isRecord(fieldsOf(value).cells)) && itemsOf(value).every(isItem));
const optional =
  (isValid: Test): Test =>
  (value) =>
    value === undefined || isValid(value);

const isHeight: Test = (value) =>
  isFunction(value) && Number.isFinite((value as MapOutline['heightAt'])(0, 0));
const isBounds: Test = (value) => {
  if (!hasNumbers('minX', 'maxX', 'minZ', 'maxZ')(value)) return false;
  const { minX, maxX, minZ, maxZ } = value as MapOutline['bounds'];
  return minX < maxX && minZ < maxZ;
};
const isDistrict: Test = (value) => hasNumbers('cx', 'cz')(value) && typeof fieldsOf(value).name === 'string';
const isSpotList = listOf(hasNumbers('x', 'y', 'z'));
const isSpotTable: Test = (value) =>
  isRecord(value) && [...(value instanceof Map ? value.values() : Object.values(value))].every(isSpotList);
const hasRect: Test = (value) =>
  hasNumbers('cx', 'cz', 'ux', 'uz', 'halfLen', 'halfWid')(fieldsOf(value).rect);
const isSolid: Test = (value) => hasRect(value) && hasNumbers('minY', 'maxY')(value);
const isPlatform: Test = (value) => hasRect(value) && hasNumbers('top')(value);

const RECT = 'rect: { cx, cz, ux, uz, halfLen, halfWid }';
const FIELDS: readonly (readonly [field: keyof MapOutline, isValid: Test, form: string])[] = [
  ['heightAt', isHeight, 'a function (x, z) that returns the height of the ground'],
  ['bounds', isBounds, '{ minX, maxX, minZ, maxZ }'],
  ['layout', (value) => listOf(isDistrict)(fieldsOf(value).blocks), '{ blocks: [{ name, cx, cz }, …] }'],
  ['spawnPoints', isSpotList, 'a list of points { x, y, z }'],
  ['interest', isSpotList, 'a list of points { x, y, z }'],
  ['anchors', isSpotTable, 'lists of points { x, y, z } by name'],
  ['solidIndex', optional(indexOf(isSolid)), `a list of { ${RECT}, minY, maxY }`],
  ['colliderIndex', optional(indexOf(hasNumbers('x', 'z', 'r', 'top'))), 'a list of { x, z, r, top }'],
  ['platformIndex', optional(indexOf(isPlatform)), `a list of { ${RECT}, top }`],
  ...(['nearestLand', 'regionAt'] as const).map(
    (field) => [field, optional(isFunction), 'a function (x, z)'] as const,
  ),
  ...(['boatSpots', 'boatColliders', 'lamps', 'benches', 'chunks'] as const).map(
    (field) => [field, optional(Array.isArray), 'a list'] as const,
  ),
];

/** Checks what the builder of the map `id` has returned; throws on the first problem. */
export function checkMapOutline(id: string, map: unknown): asserts map is MapOutline {
  assert(isRecord(map), `Map ${id}: "build" must return the map`);
  for (const [field, isValid, form] of FIELDS) {
    assert(isValid(map[field]), `Map ${id}: the "${field}" that "build" returns must be ${form}`);
  }
}
