// The entity lump: text blocks of keys and values. It is only parsed, never evaluated.
import { assert } from '#core/checks.ts';
import { isReservedKey } from '#core/plainData.ts';
import type { MutableVector3Tuple, Vector3Tuple } from '#core/vector.ts';
import { MAX_COORDINATE } from './bspFile.ts';

export type BspEntity = ReadonlyMap<string, string>;

const MAX_ENTITIES = 50_000;

export function entityData(text: string): BspEntity[] {
  const pattern = /"([^"\\]*(?:\\.[^"\\]*)*)"|[{}]|[^\s\0]+/gs;
  const next = () => pattern.exec(text);
  const entities: BspEntity[] = [];
  for (let opening = next(); opening; opening = next()) {
    assert(opening[0] === '{', 'Invalid BSP entity block');
    const entity = new Map<string, string>();
    for (let token = next(); token?.[0] !== '}'; token = next()) {
      assert(token, 'Unclosed BSP entity');
      const [key, value] = [word(token), word(next())];
      assert(!isReservedKey(key), 'Unsafe BSP entity key');
      entity.set(key, value);
    }
    assert(entities.length < MAX_ENTITIES, 'Too many BSP entities');
    entities.push(entity);
  }
  return entities;
}

function word(token: RegExpExecArray | null): string {
  assert(token && token[0] !== '{' && token[0] !== '}', 'Invalid BSP entity data');
  return token[1]?.replace(/\\(["\\])/g, '$1') ?? token[0];
}

export const classOf = (entity: BspEntity): string => entity.get('classname') || '(no class)';

/** `origin` is in map units; `angles` is pitch, yaw and roll in degrees. Both default to zeros. */
export function vector(entity: BspEntity, key: 'origin' | 'angles'): Vector3Tuple {
  const parts = (entity.get(key) ?? '0 0 0').trim().split(/\s+/, 4).map(Number);
  assert(
    parts.length === 3 && parts.every((part) => Math.abs(part) <= MAX_COORDINATE),
    'Invalid BSP entity vector',
  );
  return parts as MutableVector3Tuple;
}

/** Brush model number → the entity that names it as "*n". Of several, the last wins. */
export function brushEntities(entities: readonly BspEntity[]): Map<number, BspEntity> {
  const byModel = new Map<number, BspEntity>();
  for (const entity of entities) {
    const model = entity.get('model') ?? '';
    if (/^\*\d+$/.test(model)) byModel.set(Number(model.slice(1)), entity);
  }
  return byModel;
}
