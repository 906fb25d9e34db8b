// A map document in the middle of an edit. It shares everything with the document it began from until that part
// is changed, and remembers what was touched, so that checking an edit costs what the edit changed and not what
// the map holds.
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
import type { ContentDependency, MapData, MapDocument, MapObject, ObjectGroup } from './mapDocument.ts';
import { MAX_TRIANGLES, namesKnownMaterials } from './meshGeometry.ts';
import { type CheckedGeometry, validateGroups, validateObject } from './objectCheck.ts';
import { type TerrainGrid, validateTerrainStyle } from './terrainGrid.ts';

/** A list whose elements are found by id and keep their place when others go. */
class IdList<Item extends { readonly id: string }> {
  readonly #items: (Item | undefined)[];
  readonly #places = new Map<string, number>();

  constructor(items: readonly Item[]) {
    this.#items = items.slice();
    items.forEach((item, place) => {
      this.#places.set(item.id, place);
    });
  }

  get size(): number {
    return this.#places.size;
  }

  has(id: string): boolean {
    return this.#places.has(id);
  }

  get(id: string): Item | undefined {
    const place = this.#places.get(id);
    return place === undefined ? undefined : this.#items[place];
  }

  add(item: Item): void {
    this.#places.set(item.id, this.#items.length);
    this.#items.push(item);
  }

  replace(item: Item): void {
    const place = this.#places.get(item.id);
    if (place !== undefined) this.#items[place] = item;
  }

  remove(id: string): void {
    const place = this.#places.get(id);
    if (place === undefined) return;
    this.#items[place] = undefined;
    this.#places.delete(id);
  }

  list(): Item[] {
    return this.#items.filter((item) => item !== undefined);
  }
}

type Suspicion = () => boolean;

export class MapDraft {
  /** Shallow copies: members may be set, what they hold may not be changed. */
  readonly data: MapData;
  readonly #document: MapDocument;
  readonly #checked: CheckedGeometry;
  #objects: IdList<MapObject> | undefined;
  #groups: IdList<ObjectGroup> | undefined;
  /** Of groups that lost or got some: objects go one by one out of groups of thousands. */
  readonly #members = new Map<string, Set<string>>();
  #parents: Map<string, string> | undefined;
  #groupsChanged = false;
  #triangles: number | undefined;
  #ownTerrain = false;
  #ownHeights = false;
  #ownPaint = false;
  /** Looks at what was touched since the last check; each answers whether something may be wrong. */
  #suspicions: Suspicion[] = [];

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

  /** The document as it stands, with the draft's lists written back. */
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
    this.#suspicions.push(() => taken || objects.size > MAX_OBJECTS);
    this.#triangles = this.#countTriangles() + trianglesOf(object);
    objects.add(object);
    this.#touchObject(object, true);
  }

  /** Puts another version of an object in its place. `fresh` says that it came from outside as a whole. */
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
    this.#suspicions.push(() => {
      // A group by itself is checked as a list of one whose members all exist.
      if (known) return true;
      validateGroups([group], { has: (id) => (id === group.id ? objects.has(id) : true) });
      return false;
    });
    groups.add(group);
    for (const member of members) parents.set(member, group?.id);
    this.#groupsChanged = true;
  }

  /** Takes a group apart by one level: its members move into its place. Answers whether there was one. */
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

  /** A group left with fewer than two members gives way to what it still holds, and so on upwards. */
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
    this.#suspicions.push(() => {
      plainData(settings ?? null, 2);
      checkAtmosphere(settings);
      return false;
    });
  }

  setWater(regions: MapData['water']): void {
    if (regions === undefined) delete this.data.water;
    else this.data.water = regions;
    this.#suspicions.push(() => {
      plainData(regions ?? null, 2);
      checkWater(regions);
      return false;
    });
  }

  setLand({ terrain, bounds }: Pick<MapData, 'terrain' | 'bounds'>): void {
    Object.assign(this.data, { terrain, bounds });
    this.#ownTerrain = this.#ownHeights = this.#ownPaint = true;
    this.#suspicions.push(() => {
      checkTerrain(terrain);
      return !(
        Object.values(bounds).every(Number.isFinite) &&
        bounds.minX < bounds.maxX &&
        bounds.minZ < bounds.maxZ
      );
    });
  }

  /** The terrain, to set members of. */
  terrain(): TerrainGrid {
    if (!this.#ownTerrain) this.data.terrain = { ...this.data.terrain };
    this.#ownTerrain = true;
    return this.data.terrain;
  }

  checkTerrainStyle(): void {
    const { terrain } = this.data;
    this.#suspicions.push(() => {
      validateTerrainStyle({ ...terrain, paint: undefined });
      return false;
    });
  }

  /** The heights, to write into. */
  heights(): number[] {
    const terrain = this.terrain();
    if (!this.#ownHeights) terrain.heights = terrain.heights.slice();
    this.#ownHeights = true;
    return terrain.heights;
  }

  /** The paint, to write into; a terrain without gets one of its own surface. */
  paint(): NonNullable<TerrainGrid['paint']> {
    const terrain = this.terrain();
    if (!terrain.paint) terrain.paint = terrain.heights.map(() => terrain.surface ?? 'plain');
    else if (!this.#ownPaint) terrain.paint = terrain.paint.slice();
    this.#ownPaint = true;
    return terrain.paint;
  }

  /**
   * Throws the first problem of the document, if it has one. The document that the draft began from was valid, so
   * only what was touched is looked at; when something there is wrong, the whole check finds the sentence.
   */
  check(): void {
    const suspicions = this.#suspicions;
    this.#suspicions = [];
    let suspicious = false;
    try {
      suspicious = suspicions.some((looksWrong) => looksWrong());
    } catch {
      suspicious = true;
    }
    if (suspicious) validateEnvelope(this.document(), this.#checked);
  }

  #touchObject(object: MapObject, fresh: boolean): void {
    if (object?.geometry && isTextured(object)) this.declare('texturedMeshes');
    if (object && isModelDoor(object)) this.declare('modelDoors');
    if (object && isMeshDoor(object)) this.declare('meshDoors');
    this.#suspicions.push(() => {
      // Where it will stand: the document's data, its list, the object.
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

const trianglesOf = (object: MapObject | undefined): number => (object?.geometry?.positions?.length ?? 0) / 9;
