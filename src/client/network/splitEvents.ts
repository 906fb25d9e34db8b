// Which of a snapshot's events are replayed at once, and which wait for the interpolated time.
import type { WireEvent } from '#session/protocol/messages.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { gunPose } from '#simulation/combat/weapons/gunPose.ts';
import { weaponBlock } from '#simulation/combat/weapons/gunView.ts';

type Effect = WireEvent & { readonly e: 'fx' };

interface SplitEvents {
  readonly now: readonly WireEvent[];
  readonly later: readonly WireEvent[];
}

/** Whether it is feedback for the player, or their own shot. */
function isImmediate(event: WireEvent, you: number | undefined): boolean {
  switch (event.e) {
    case 'cash':
    case 'hurt':
    case 'hit':
      return true;
    case 'shot':
    case 'vshot':
      return event.c === you;
    case 'fx':
    case 'boom':
    case 'died':
      return false;
  }
}

const isTracer = (event: WireEvent): event is Effect => event.e === 'fx' && event.k === 'shot';

/** `player` is the character with the network id `you`. */
export function splitEvents(
  events: readonly WireEvent[],
  you: number | undefined,
  player: Character | undefined,
): SplitEvents {
  const now: WireEvent[] = [];
  const later: WireEvent[] = [];
  // A gun's flashes and tracers come just before the shot itself, which names the shooter.
  let tracers: Effect[] = [];
  for (const event of events) {
    if (isTracer(event)) {
      tracers.push(event);
      continue;
    }
    const isOwn = isImmediate(event, you);
    if (event.e === 'shot' || event.e === 'vshot') {
      if (event.e === 'shot' && isOwn)
        now.push(...tracers.map((tracer) => fromMuzzle(tracer, event.i, player)));
      else later.push(...tracers);
      tracers = [];
    }
    (isOwn ? now : later).push(event);
  }
  return { now, later: [...later, ...tracers] };
}

/** The player has moved on since the server fired, so the flash would hang in the air beside the gun. */
function fromMuzzle(tracer: Effect, gun: string, player: Character | undefined): Effect {
  const { item } = player ?? {};
  if (!player || item?.id !== gun || (weaponBlock(item.def)?.emitters.length ?? 1) > 1) return tracer;
  return { ...tracer, a: [{ v: gunPose(player).muzzle.toArray() }, ...tracer.a.slice(1)] };
}
