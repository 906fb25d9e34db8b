// Read-only map queries. All results are copies, since the map is shared by all rounds.
import { cloneData } from '#core/plainData.ts';
import type { ScriptData } from '#core/scriptValue.ts';
import { V } from '#core/vector.ts';
import type { Anchor, BenchSpot, MapZone, ObjectiveSite, StreetPiece } from '#simulation/map/builtMap.ts';
import type { MapBase } from '#simulation/map/mapDefinition.ts';
import type { ServiceContext } from '../serviceContext.ts';

export interface MapServices {
  /** The home areas of teams. */
  readonly bases: MapBase[];
  readonly districts: string[];
  readonly interest: V[];
  readonly benches: BenchSpot[];
  readonly roads: StreetPiece[];
  /** The map's setup for free play. */
  readonly fixtures: ScriptData;
  readonly objectiveSites: ObjectiveSite[];
  readonly spawnPoints: V[];
  readonly center: { x: number; z: number };
  /** The name of the region at a point. */
  regionAt(x: number, z: number): string;
  /** The terrain height. */
  heightAt(x: number, z: number): number;
  /** Tests for "bases", "tag:home", a list such as "spawnPoints", a district or another named place. */
  has(feature: string): boolean;
  districtsTagged(tag: string): string[];
  /** The map's zones: `{ name, position, size, yaw }`, whose position is the middle. */
  zones(): MapZone[];
  /** The spots of a district or another named place. */
  places(name: string): Anchor[];
  /** The initial spawn position. */
  start(): Anchor | undefined;
}

const MAX_NAME_LENGTH = 128;

export function createMapServices({ world: { map }, active }: ServiceContext): MapServices {
  const coordinates = (x: unknown, z: unknown): void => {
    active();
    if (!Number.isFinite(x) || !Number.isFinite(z)) throw new Error('Map coordinates must be finite numbers');
  };
  return Object.freeze<MapServices>({
    get bases() {
      active();
      return cloneData([...map.bases]);
    },
    get districts() {
      active();
      return [...map.districts];
    },
    get interest() {
      active();
      return map.interest.map(spot);
    },
    get benches() {
      active();
      return cloneData(map.benches);
    },
    get roads() {
      active();
      return cloneData([...(map.layout.roads ?? [])]);
    },
    get fixtures() {
      active();
      return cloneData({ ...map.def.freeSetup });
    },
    get objectiveSites() {
      active();
      return map.objectiveSites.map(({ pos, ...site }) => ({ ...cloneData(site), pos: pos.clone() }));
    },
    get spawnPoints() {
      active();
      return map.spawnPoints.map(spot);
    },
    get center() {
      active();
      return { ...map.center };
    },
    regionAt(x, z) {
      coordinates(x, z);
      return map.regionAt(x, z);
    },
    heightAt(x, z) {
      coordinates(x, z);
      return map.heightAt(x, z);
    },
    has(feature) {
      active();
      if (typeof feature !== 'string' || feature === '' || feature.length > MAX_NAME_LENGTH) {
        throw new Error('Expected a map feature name');
      }
      return map.has(feature);
    },
    districtsTagged(tag) {
      active();
      return map.districtsTagged(tag);
    },
    zones() {
      active();
      return cloneData(map.zones ?? []);
    },
    places(name) {
      active();
      return map.places(name).map(spot);
    },
    start() {
      active();
      const first = map.startSpot();
      return first && spot(first);
    },
  });
}

function spot({ x, y, z, heading }: Anchor): Anchor {
  const copy: Anchor = new V(x, y, z);
  if (heading !== undefined) copy.heading = heading;
  return copy;
}
