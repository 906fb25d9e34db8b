import { isVector3Tuple } from '#core/checks.ts';
import type { CleanUp } from '#core/disposal.ts';
import type { Optional } from '#core/optional.ts';
import { cloneData, fieldsOf, freezeData } from '#core/plainData.ts';
import { captureGrowth, type Restorable } from '#core/restorable.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import { isModelId } from '../ids.ts';

/** A package's model for objects and doors, with its transform in the object's local space. */
export interface ObjectModelDefinition {
  readonly apiVersion: 1;
  /** URL of a self-contained GLB file. Beside the script, it is `new URL('model.glb', import.meta.url).href`. */
  readonly url: string;
  /** Above 0, up to 1000. */
  readonly scale: number;
  /** Radians about x, y and z. */
  readonly rotation: Vector3Tuple;
  /** Metres. */
  readonly offset: Vector3Tuple;
}

/** A model as packages write it. */
export interface AuthoredObjectModel
  extends Optional<ObjectModelDefinition, 'scale' | 'rotation' | 'offset'> {}

const MAX_URL_LENGTH = 4096;
export const MAX_MODEL_SCALE = 1000;
const MAX_COMPONENT = 10_000;

const isModelUrl = (url: unknown): url is string =>
  typeof url === 'string' &&
  url.length <= MAX_URL_LENGTH &&
  (/\.glb(?=$|[?#])/i.test(url) || url.startsWith('blob:'));

/** Validates the definition and applies its defaults; throws on the first error. */
export function objectModelDefinition(value: unknown): ObjectModelDefinition {
  const { apiVersion, url, scale = 1, rotation, offset } = fieldsOf(value);
  if (apiVersion !== 1 || !isModelUrl(url)) {
    throw new Error('Object models need a self-contained GLB URL and apiVersion 1');
  }
  if (typeof scale !== 'number' || !(scale > 0 && scale <= MAX_MODEL_SCALE)) {
    throw new Error('Invalid object model scale');
  }
  return {
    apiVersion,
    url,
    scale,
    rotation: vector(rotation, 'Invalid object model rotation'),
    offset: vector(offset, 'Invalid object model offset'),
  };
}

function vector(value: unknown, problem: string): Vector3Tuple {
  if (value === undefined) return [0, 0, 0];
  if (!isVector3Tuple(value, -MAX_COMPONENT, MAX_COMPONENT)) throw new Error(problem);
  return [...value];
}

interface OwnedModel {
  readonly owner: string;
  readonly definition: ObjectModelDefinition;
}

/** The registry of object models that a world's packages define. The renderer loads the files. */
export class ObjectModelDefinitions implements Restorable {
  readonly definitions = new Map<string, OwnedModel>();

  capture(): CleanUp {
    return captureGrowth(this.definitions);
  }

  define(owner: string, id: string, value: unknown): string {
    if (!isModelId(id) || !id.startsWith(`${owner}.`) || this.has(id)) {
      throw new Error('Object model ID must be unique and start with its package ID');
    }
    this.definitions.set(id, { owner, definition: freezeData(objectModelDefinition(value)) });
    return id;
  }

  has(id: string): boolean {
    return this.definitions.has(id);
  }

  get(id: string): ObjectModelDefinition {
    const known = this.definitions.get(id);
    if (!known) throw new Error(`Unknown object model: ${id}`);
    return cloneData(known.definition);
  }

  list(): ({ id: string; owner: string } & ObjectModelDefinition)[] {
    return Array.from(this.definitions, ([id, { owner, definition }]) => ({
      id,
      owner,
      ...cloneData(definition),
    }));
  }
}
