// The object that a click of the Spawn tool places, which the ghost previews.
import { creatorAsset } from '#content/documents/creatorProps.ts';
import { doorFromDefinition } from '#content/documents/doorFromDefinition.ts';
import type { MapObject, MapObjectType } from '#content/documents/mapDocument.ts';
import { INSTALLED_PACKAGES } from '#content/packages/installedPackages.ts';
import { assert, isWithin } from '#core/checks.ts';
import { ownValue } from '#core/plainData.ts';
import { perAxis, type Vector3Tuple } from '#core/vector.ts';
import { placementWithHeight } from '#game/sandbox/workflow/transformPreview.ts';
import { MathUtils } from '#scene/three.ts';
import type { MapWorkshop } from '../mapWorkshop.ts';
import type { SurfaceHit } from '../picking/aim.ts';
import { placement, TEMPLATE_PREFIX, templateOf } from './snapping.ts';

export interface Spawn {
  readonly object: MapObject;
  readonly dependency?: { key: string; version: string };
}

type Shape = Pick<MapObject, 'type' | 'label' | 'size' | 'color' | 'properties' | 'asset'>;

const STONE = 0xa5afb8;
const MIN_PROP_EXTENT_METRES = 0.02;

const named = (label: string) => ({ label, properties: { name: label } });

/** Props are installed assets, and meshes come with imported maps. */
export type PrimitiveType = Exclude<MapObjectType, 'prop' | 'mesh'>;

const PRIMITIVES: { readonly [Type in PrimitiveType]: Shape & { readonly type: Type } } = {
  block: { type: 'block', label: 'Block', size: [3, 1, 3], color: STONE },
  door: { type: 'door', label: 'Door', size: [1, 2.1, 0.15], color: 0x846345 },
  spawn: { type: 'spawn', label: 'Spawn marker', size: [0.7, 1.8, 0.7], color: STONE },
  point: { type: 'point', ...named('Named point'), size: [0.7, 0.2, 0.7], color: STONE },
  zone: { type: 'zone', ...named('Named zone'), size: [8, 3, 8], color: STONE },
};

const scaled = (size: Vector3Tuple, scale: number) => perAxis((axis) => size[axis] * scale);
const isScale = (scale: number): boolean => isWithin(scale, Number.MIN_VALUE, 100);

/** The chosen asset, resting on a surface. Its id is its type and `uniqueId`. Throws if it can't be made. */
export function spawnObject(
  workshop: MapWorkshop,
  hit: SurfaceHit,
  freely: boolean,
  uniqueId: string,
): Spawn {
  const { asset, scale, yaw: degrees, previewHeight } = workshop.tools.spawn.placement;
  const yaw = MathUtils.degToRad(degrees);
  const rest = (size: Vector3Tuple): Vector3Tuple =>
    placementWithHeight(placement(workshop, hit, { size, yaw }, freely), previewHeight);

  if (asset.startsWith(TEMPLATE_PREFIX)) {
    const template = templateOf(workshop, asset);
    assert(template, 'Door template unavailable');
    assert(isScale(scale), 'Invalid scale');
    const { definition, owner } = template;
    const position = rest(scaled(definition.size, scale));
    const object = doorFromDefinition(definition, { id: `door-${uniqueId}`, position, yaw, scale });
    if (object.asset !== undefined)
      return { object, ...dependencyOn('assets', creatorAsset(object.asset).package) };
    return { object, ...(object.model !== undefined && dependencyOn('addon', owner)) };
  }

  const shape = ownValue(PRIMITIVES, asset) ?? propShape(asset);
  assert(Number.isFinite(yaw) && isScale(scale), 'Invalid spawn rotation or scale');
  const size = scaled(shape.size, scale);
  const object = { id: `${shape.type}-${uniqueId}`, ...shape, size, position: rest(size), yaw };
  const pack = shape.type === 'prop' ? creatorAsset(asset).package : undefined;
  const source = dependencyOn('assets', pack);
  assert(pack === undefined || source, `The asset package ${pack} is not installed`);
  return { object, ...source };
}

function propShape(asset: string): Shape {
  const { label, size, defaultScale = 1 } = creatorAsset(asset).creator;
  const extents = perAxis((axis) => Math.max(MIN_PROP_EXTENT_METRES, size[axis] * defaultScale));
  return { type: 'prop', label, size: extents, color: STONE, asset };
}

function dependencyOn(type: string, id: string | undefined): Pick<Spawn, 'dependency'> | undefined {
  const installed = INSTALLED_PACKAGES.find((record) => record.type === type && record.id === id);
  return installed && { dependency: { key: `${type}:${id}`, version: installed.version } };
}
