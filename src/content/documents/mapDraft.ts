// A copy-on-write draft of a map document during an edit. It tracks what was touched, so validation is incremental: its
// cost depends on the size of the edit, not of the map.
import { plainData } from '#core/plainData.ts';
import {
  checkAtmosphere,
  checkTerrain,
  checkWater,
  isMeshDoor,
  isModelDoor,
  isTextured,
  MAX_OBJECTS,
  validateEnvelope,
} from './envelopeCheck.ts';
import { IdList } from './idList.ts';
import type { ContentDependency, MapData, MapDocument, MapObject, ObjectGroup } from './mapDocument.ts';
import { MAX_TRIANGLES, namesKnownMaterials, trianglesOf } from './meshGeometry.ts';
import { type CheckedGeometry, validateGroups, validateObject } from './objectCheck.ts';
import { type TerrainGrid, validateTerrainStyle } from './terrainGrid.ts';

type IncrementalCheck = () => boolean;

export class MapDraft {
  /** A shallow copy: its properties may be assigned, but their values must not be mutated. */
  readonly data: MapData;
  readonly #document: MapDocument;
  readonly #checked: CheckedGeometry;
  #objects: IdList<MapObject> | undefined;
  #groups: IdList<ObjectGroup> | undefined;
  /** Member sets of the modified groups, for O(1) removal from groups of thousands. */
  readonly #members = new Map<string, Set<string>>();
  #parents: Map<string, string> | undefined;
  #groupsChanged = false;
  #triangles: number | undefined;
  #ownTerrain = false;
  #ownHeights = false;
  #ownPaint = false;
  /** Checks of what was touched since the last validation; each returns true or throws if it may be invalid. */
  #pendingChecks: IncrementalCheck[] = [];

  constructor(base: MapDocument, checked: CheckedGeometry) {
    this.data = { ...base.data };
    this.#document = { ...base, data: this.data };
    this.#checked = checked;
  }

  get objects(): Pick<IdList<MapObject>, 'has' | 'get'> {
    return this.#objectList();
  }

  #objectList(): IdList<MapObject> {
    this.#objects ??= new IdList(this.data.objects);
    return this.#objects;
  }

  #groupList(): IdList<ObjectGroup> {
    this.#groups ??= new IdList(this.data.groups ?? []);
    return this.#groups;
  }

  #parentOf(): Map<string, string> {
    if (!this.#parents) {
      this.#parents = new Map();
      for (const { id, members } of this.#groupList().list()) {
        for (const member of members) this.#parents.set(member, id);
      }
    }
    return this.#parents;
  }

  /** The current document, with the draft's lists written back. */
  document(): MapDocument {
    if (this.#objects) this.data.objects = this.#objects.list();
    if (this.#groups) {
      const groups = this.#groups.list().map((group) => {
        const members = this.#members.get(group.id);
        return members ? { ...group, members: [...members] } : group;
      });
      if (groups.length > 0) this.data.groups = groups;
      else if (this.#groupsChanged) delete this.data.groups;
    }
    return { ...this.#document, data: { ...this.data } };
  }

  declare(api: string): void {
    const { compatibility } = this.#document;
    if (compatibility?.apis && Object.hasOwn(compatibility.apis, api) && compatibility.apis[api] === 1)
      return;
    this.#document.compatibility = { ...compatibility, apis: { ...compatibility?.apis, [api]: 1 } };
  }

  requirePackage(dependency: ContentDependency): void {
    plainData(dependency, 2);
    const dependencies = this.#document.dependencies ?? [];
    const known = dependencies.find(({ key }) => key === dependency.key);
    if (known && known.version !== dependency.version) throw new Error('Asset dependency version conflict');
    if (!known) this.#document.dependencies = [...dependencies, dependency];
  }

  addObject(object: MapObject): void {
    const objects = this.#objectList();
    const taken = objects.has(object?.id) || this.#groupList().has(object?.id);
    this.#pendingChecks.push(() => taken || objects.size > MAX_OBJECTS);
    this.#triangles = this.#countTriangles() + trianglesOf(object);
    objects.add(object);
    this.#touchObject(object, true);
  }

  /** Replaces the object with the same id. `fresh` means that the whole object is unvalidated input. */
  replaceObject(object: MapObject, fresh = false): void {
    const objects = this.#objectList();
    this.#triangles = this.#countTriangles() + trianglesOf(object) - trianglesOf(objects.get(object.id));
    objects.replace(object);
    this.#touchObject(object, fresh);
  }

  removeObject(id: string): void {
    this.#triangles = this.#countTriangles() - trianglesOf(this.#objectList().get(id));
    this.#objectList().remove(id);
    const parent = this.#parentOf().get(id);
    if (parent !== undefined) this.#replaceMember(parent, id, []);
    this.#groupsChanged = true;
  }

  addGroup(group: ObjectGroup): void {
    const groups = this.#groupList();
    const objects = this.#objectList();
    const parents = this.#parentOf();
    const members = Array.isArray(group?.members) ? group.members : [];
    const isFree = (member: string) => (objects.has(member) || groups.has(member)) && !parents.has(member);
    const known = groups.has(group?.id) || !members.every(isFree) || groups.size >= 50_000;
    this.#pendingChecks.push(() => {
      // Validate the group alone, treating all its members as existing.
      if (known) return true;
      validateGroups([group], { has: (id) => (id === group.id ? objects.has(id) : true) });
      return false;
    });
    groups.add(group);
    for (const member of members) parents.set(member, group?.id);
    this.#groupsChanged = true;
  }

  /** Ungroups one level: the members take the group's place in its parent. Returns whether the group existed. */
  dissolveGroup(id: string): boolean {
    const group = this.#groupList().get(id);
    if (!group) return false;
    const parents = this.#parentOf();
    const parent = parents.get(id);
    const members = [...this.#membersOf(group)];
    this.#groupList().remove(id);
    this.#members.delete(id);
    this.#groupsChanged = true;
    parents.delete(id);
    for (const member of members) parents.delete(member);
    if (parent !== undefined) this.#replaceMember(parent, id, members);
    return true;
  }

  /** A group left with fewer than two members is dissolved, recursively upwards. */
  #replaceMember(groupId: string, member: string, replacements: readonly string[]): void {
    const group = this.#groupList().get(groupId);
    if (!group) return;
    let members = this.#membersOf(group);
    if (replacements.length === 0) members.delete(member);
    else {
      members = new Set([...members].flatMap((id) => (id === member ? replacements : [id])));
      this.#members.set(groupId, members);
    }
    const parents = this.#parentOf();
    parents.delete(member);
    for (const id of replacements) parents.set(id, groupId);
    if (members.size < 2) this.dissolveGroup(groupId);
  }

  #membersOf({ id, members }: ObjectGroup): Set<string> {
    let held = this.#members.get(id);
    if (!held) {
      held = new Set(members);
      this.#members.set(id, held);
    }
    return held;
  }

  setAtmosphere(settings: MapData['atmosphere']): void {
    if (settings === undefined) delete this.data.atmosphere;
    else this.data.atmosphere = settings;
    this.#pendingChecks.push(() => {
      plainData(settings ?? null, 2);
      checkAtmosphere(settings);
      return false;
    });
  }

  setWater(regions: MapData['water']): void {
    if (regions === undefined) delete this.data.water;
    else this.data.water = regions;
    this.#pendingChecks.push(() => {
      plainData(regions ?? null, 2);
      checkWater(regions);
      return false;
    });
  }

  setLand({ terrain, bounds }: Pick<MapData, 'terrain' | 'bounds'>): void {
    Object.assign(this.data, { terrain, bounds });
    this.#ownTerrain = this.#ownHeights = this.#ownPaint = true;
    this.#pendingChecks.push(() => {
      checkTerrain(terrain);
      return !(
        Object.values(bounds).every(Number.isFinite) &&
        bounds.minX < bounds.maxX &&
        bounds.minZ < bounds.maxZ
      );
    });
  }

  /** The terrain, copied on first write. */
  terrain(): TerrainGrid {
    if (!this.#ownTerrain) this.data.terrain = { ...this.data.terrain };
    this.#ownTerrain = true;
    return this.data.terrain;
  }

  checkTerrainStyle(): void {
    const { terrain } = this.data;
    this.#pendingChecks.push(() => {
      validateTerrainStyle({ ...terrain, paint: undefined });
      return false;
    });
  }

  /** The heights, copied on first write. */
  heights(): number[] {
    const terrain = this.terrain();
    if (!this.#ownHeights) terrain.heights = terrain.heights.slice();
    this.#ownHeights = true;
    return terrain.heights;
  }

  /** The paint grid, copied on first write; created from the base surface if absent. */
  paint(): NonNullable<TerrainGrid['paint']> {
    const terrain = this.terrain();
    if (!terrain.paint) terrain.paint = terrain.heights.map(() => terrain.surface ?? 'plain');
    else if (!this.#ownPaint) terrain.paint = terrain.paint.slice();
    this.#ownPaint = true;
    return terrain.paint;
  }

  /**
   * Throws the document's first error, if any. The base document was valid, so only touched parts are checked; when one
   * fails, a full validation produces the error message.
   */
  check(): void {
    const pendingChecks = this.#pendingChecks;
    this.#pendingChecks = [];
    let mayBeInvalid = false;
    try {
      mayBeInvalid = pendingChecks.some((fails) => fails());
    } catch {
      mayBeInvalid = true;
    }
    if (mayBeInvalid) validateEnvelope(this.document(), this.#checked);
  }

  #touchObject(object: MapObject, fresh: boolean): void {
    if (object?.geometry && isTextured(object)) this.declare('texturedMeshes');
    if (object && isModelDoor(object)) this.declare('modelDoors');
    if (object && isMeshDoor(object)) this.declare('meshDoors');
    this.#pendingChecks.push(() => {
      // The depths are those in the document: data, object list, object.
      if (fresh) plainData(object, 3);
      else if (object.properties) plainData(object.properties, 4);
      validateObject(object, this.#checked);
      const { materials } = this.data;
      return (
        this.#countTriangles() > MAX_TRIANGLES ||
        (materials !== undefined && !namesKnownMaterials(object.geometry, materials))
      );
    });
  }

  #countTriangles(): number {
    this.#triangles ??= this.#objectList()
      .list()
      .reduce((sum, object) => sum + trianglesOf(object), 0);
    return this.#triangles;
  }
}
