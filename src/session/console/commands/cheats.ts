// Cheat commands that act on the caller's character.
import type { Vector3Like } from '#core/vector.ts';
import { type EngineContext, gameOf, livingCaller } from './engineContext.ts';

/** Guns come loaded and with spare ammunition; other items that don't fit are dropped at the character's feet. */
export function give(context: EngineContext, { item, count }: { item: string; count: number }): string {
  const { character } = livingCaller(context);
  const { items, gear, equipment } = gameOf(context);
  const { kind } = items.get(item);
  if (!gear.allowed(character, item, { action: 'give' })) throw new Error('Item is not allowed by this mode');
  if (kind !== 'gun') {
    equipment.carry(character, item, count, { drop: true });
  } else if (count !== 1) {
    throw new Error('Give guns one at a time');
  } else if (equipment.give(character, item) === false) {
    throw new Error(`No room for ${item}`);
  }
  return `Given ${item}`;
}

export function teleport(context: EngineContext, { x, y, z }: { x: number; y: number; z: number }): string {
  const { character } = livingCaller(context);
  const to: Vector3Like = { x, y, z };
  gameOf(context).actors.place(character, to);
  return 'Teleported (floor height resolved)';
}
