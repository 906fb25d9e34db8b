// Replays the server's events as the world events of local play, so that sound and HUD react alike.
import { ITEMS } from '#content/stock/items.ts';
import { clamp } from '#core/math.ts';
import { isRecord } from '#core/plainData.ts';
import { V } from '#core/vector.ts';
import type { WireEvent } from '#session/protocol/messages.ts';
import { Character } from '#simulation/characterEntity/character.ts';
import { applyRecoil } from '#simulation/combat/weapons/fire.ts';
import type { ReplicaHost } from './replicas/replicaKind.ts';

const EFFECTS: Readonly<Record<(WireEvent & { e: 'fx' })['k'], true>> = {
  shot: true,
  burst: true,
  explosion: true,
};
/** Bounds particle counts, speeds and radii. */
const MAX_EFFECT_NUMBER = 200;

function effectArgument(value: unknown): unknown {
  if (typeof value === 'number') return clamp(value, -MAX_EFFECT_NUMBER, MAX_EFFECT_NUMBER);
  return isRecord(value) && Array.isArray(value.v) ? new V().fromArray(value.v) : (value ?? undefined);
}

const zoneOf = (zone: unknown): string | undefined => (typeof zone === 'string' ? zone : undefined);

/** The view is this client's, so that it can't take the recoil from the server. */
function kick(shooter: Character, def: Character['item']['def']): void {
  if (def.kind === 'gun' && def.recoil) applyRecoil(shooter, def.recoil);
}

export function replayEvent(host: ReplicaHost, event: WireEvent): void {
  const { world } = host;
  const { events, effects, player } = world;
  const characterOf = (id: unknown): Character | undefined => {
    const entity = host.entity(id);
    return entity instanceof Character ? entity : undefined;
  };
  const character = 'c' in event ? characterOf(event.c) : undefined;
  switch (event.e) {
    case 'fx':
      if (Object.hasOwn(EFFECTS, event.k))
        Reflect.apply(effects[event.k], effects, event.a.map(effectArgument));
      break;
    case 'shot': {
      const def = ITEMS[event.i];
      if (!character || !def) break;
      // The player may hold another item by now.
      const held = character.item.id === event.i ? character.item.def : undefined;
      if (held?.kind === 'gun') character.cooldown = held.fireInterval;
      if (held && character === player) character.fireAnim = 1;
      if (character === player) kick(character, held ?? def);
      const item = Number.isFinite(event.v) ? { ...def, soundVolume: clamp(Number(event.v), 0, 2) } : def;
      events.emit('shot', { character, item });
      break;
    }
    case 'vshot':
      events.emit('vehicleShot', {
        pos: new V(...event.p),
        rate: event.r,
        volume: clamp(event.v, 0, 2),
        character,
      });
      break;
    case 'boom':
      events.emit('explosion', { pos: new V(...event.p), radius: event.r, owner: character ?? null });
      break;
    case 'died':
      if (character)
        events.emit('died', {
          character,
          how: event.how,
          killer: characterOf(event.k),
          zone: zoneOf(event.z),
        });
      break;
    case 'cash':
      if (player) events.emit('cash', { character: player, amount: event.amount });
      break;
    case 'hurt':
      world.hurtFlash = 1;
      break;
    case 'hit':
      if (player)
        events.emit('hitConfirm', {
          attacker: player,
          victim: character,
          zone: zoneOf(event.z),
          kind: String(event.d),
          fatal: Boolean(event.k),
        });
      break;
    default:
      event satisfies never;
  }
}
