// Applies single commands to a draft. Malformed commands are rejected here; the resulting document is validated
// afterwards by the draft.
import { isRecord } from '#core/plainData.ts';
import type { EditorActions, SingleCommand } from './editorCommand.ts';
import type { MapObject } from './mapDocument.ts';
import type { MapDraft } from './mapDraft.ts';
import { expandTerrain, isTerrainSurface } from './terrainGrid.ts';

type Apply<Command> = (draft: MapDraft, command: Command) => void;

/**
 * Types missing here, such as blocks and doors, declare nothing. The key is `unknown` because the
 * type comes from a command that may be malformed.
 */
const API_OF_TYPE: ReadonlyMap<unknown, string> = new Map([
  ['point', 'mapPlaces'],
  ['zone', 'mapPlaces'],
  ['mesh', 'staticMeshes'],
  ['prop', 'creatorProps'],
]);

/**
 * The mapped type demands a handler for each command except `batch`. Handlers change the draft as
 * they go and may throw halfway, so a draft whose command failed must be discarded.
 */
const actions: { readonly [Action in SingleCommand['action']]: Apply<EditorActions[Action]> } = {
  spawn(draft, { object, dependency }) {
    if (!isRecord(object)) throw new Error('Invalid or unsupported world object');
    declareType(draft, object);
    if (dependency !== undefined) {
      if (
        !isRecord(dependency) ||
        typeof dependency.version !== 'string' ||
        !providesModel(dependency.key, object)
      ) {
        throw new Error('Invalid prop dependency');
      }
      // Passes on the whole record, so fields beyond key and version reach the draft too.
      draft.requirePackage(dependency);
    }
    draft.addObject(object);
  },

  replace(draft, { id, object }) {
    // Called for its error alone: an unknown id must fail before anything is declared or replaced.
    find(draft, id);
    if (!isRecord(object) || object.id !== id) throw new Error('Replacement must preserve object identity');
    declareType(draft, object);
    draft.replaceObject(object, true);
  },

  manipulate(draft, { id, transform }) {
    const object = find(draft, id);
    // Without this check the merge below could overwrite the id, the type or other fields.
    if (!isRecord(transform) || !hasOnly(transform, ['position', 'yaw', 'size'])) {
      throw new Error('Unsupported transform field');
    }
    // A given field replaces the old one whole. Its value isn't checked here, so a zero size
    // passes this point and is refused later.
    draft.replaceObject({ ...object, ...transform });
  },

  configure(draft, { id, properties }) {
    const object = find(draft, id);
    if (!isRecord(properties)) throw new Error('Expected properties');
    // Replaces all properties instead of merging them; keys left out of the command are lost.
    draft.replaceObject({ ...object, properties });
  },

  atmosphere(draft, { settings }) {
    draft.setAtmosphere(settings);
    draft.declare('lighting');
  },

  remove(draft, { id }) {
    find(draft, id);
    draft.removeObject(id);
  },

  group(draft, { group }) {
    if (!isRecord(group) || !hasOnly(group, ['id', 'label', 'members'])) {
      throw new Error('Expected a group {id, label, members}');
    }
    draft.addGroup(group);
  },

  ungroup(draft, { id }) {
    if (!draft.dissolveGroup(id)) throw new Error('Unknown group');
  },

  'terrain.expand'(draft, expansion) {
    draft.setLand(expandTerrain(draft.data, expansion));
  },

  'terrain.style'(draft, { surface, textureScale, clearPaint }) {
    draft.declare('terrainAuthoring');
    if (!isTerrainSurface(surface) || !Number.isFinite(textureScale))
      throw new Error('Invalid terrain style');
    const terrain = draft.terrain();
    terrain.surface = surface;
    terrain.textureScale = textureScale;
    // Anything but a literal `true`, including truthy values, keeps the paint.
    if (clearPaint === true) delete terrain.paint;
    // Runs after the assignments because it checks the terrain's new state; the test above covers
    // only the number's type, not its range.
    draft.checkTerrainStyle();
  },

  'terrain.paint'(draft, { surface, indices }) {
    draft.declare('terrainAuthoring');
    // Paint is indexed like the heights: with 289 heights, 0 to 288 are valid. All indices are
    // checked before the first is painted, and a repeated one merely sets the same surface again.
    const { length } = draft.data.terrain.heights;
    if (
      !isTerrainSurface(surface) ||
      !Array.isArray(indices) ||
      indices.length === 0 ||
      !indices.every((index) => isIndex(index, length))
    ) {
      throw new Error('Invalid paint samples');
    }
    const paint = draft.paint();
    for (const index of indices) paint[index] = surface;
  },

  water(draft, { regions }) {
    draft.declare('terrainAuthoring');
    draft.setWater(regions);
  },

  terrain(draft, { samples }) {
    if (!Array.isArray(samples) || samples.length === 0) throw new Error('Expected terrain samples');
    const heights = draft.heights();
    // A repeated index is refused, since the result would otherwise depend on the order of the
    // samples.
    const used = new Set<number>();
    for (const sample of samples) {
      if (
        !isRecord(sample) ||
        !isIndex(sample.index, heights.length) ||
        used.has(sample.index) ||
        !Number.isFinite(sample.height)
      ) {
        throw new Error('Invalid terrain sample');
      }
      used.add(sample.index);
      // Earlier samples are already written when a later one turns out invalid.
      heights[sample.index] = sample.height;
    }
  },
};

/** Applies one command, which must be plain data not shared with the caller. */
export function applyCommand(draft: MapDraft, command: SingleCommand): void {
  // An own-property check, so that inherited names such as `constructor` don't count as actions. A
  // nested `batch` ends here as well, having no handler.
  if (!Object.hasOwn(actions, command.action)) throw new Error('Unsupported editor action');
  // The cast is needed because the compiler can't tie the looked-up handler to the type of this
  // command.
  (actions[command.action] as Apply<SingleCommand>)(draft, command);
}

const isIndex = (value: unknown, length: number): value is number =>
  typeof value === 'number' && Number.isInteger(value) && value >= 0 && value < length;

/**
 * An empty record passes, so a transform without fields is accepted and changes nothing.
 */
const hasOnly = (record: object, allowed: readonly string[]): boolean =>
  Object.keys(record).every((key) => allowed.includes(key));

function find(draft: MapDraft, id: string): MapObject {
  const object = draft.objects.get(id);
  if (!object) throw new Error('Unknown world object');
  return object;
}

function declareType(draft: MapDraft, { type }: MapObject): void {
  const api = API_OF_TYPE.get(type);
  if (api) draft.declare(api);
}

/** Whether the package key names the package that provides the object's asset or model. */
function providesModel(key: unknown, { type, asset, model }: MapObject): boolean {
  if (typeof key !== 'string') return false;
  // An asset `city:lamp` needs the key `assets:city`.
  if (
    (type === 'prop' || type === 'door') &&
    typeof asset === 'string' &&
    key === `assets:${asset.split(':')[0]}`
  ) {
    return true;
  }
  // A door model `oak.door` needs the key `addon:oak`. The dot in the comparison keeps `addon:oa`
  // from matching.
  return (
    type === 'door' &&
    typeof model === 'string' &&
    key.startsWith('addon:') &&
    model.startsWith(`${key.slice('addon:'.length)}.`)
  );
}
