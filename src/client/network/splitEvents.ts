// Which of a snapshot's events are replayed at once, and which wait for the interpolated time.
import { V } from '#core/vector.ts';
import type { WireEvent } from '#session/protocol/messages.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { gunPose } from '#simulation/combat/weapons/gunPose.ts';
import { weaponBlock } from '#simulation/combat/weapons/gunView.ts';

/** Metres, since the player's position here isn't exactly the server's. */
const BLAST_MARGIN = 1;

const eyes = new V();
const centre = new V();

type Effect = WireEvent & { readonly e: 'fx' };

interface SplitEvents {
  readonly now: readonly WireEvent[];
  readonly later: readonly WireEvent[];
}

/** Whether it is feedback for the player, or their own shot or death. The hits of a blast come with the blast. */
function isImmediate(event: WireEvent, you: number | undefined): boolean {
  switch (event.e) {
    case 'cash':
    case 'hurt':
      return true;
    case 'hit':
      return event.d !== 'explosion';
    case 'shot':
    case 'vshot':
    case 'died':
      return event.c === you;
    case 'fx':
    case 'boom':
      return false;
  }
}

/** Whether one of the events is the player's death, a blast that may have hurt them, or somebody whom they run over. */
export const concernsPlayer = (
  events: readonly WireEvent[],
  you: number | undefined,
  player: Character | undefined,
): boolean =>
  !!player &&
  events.some((event) => {
    if (event.e === 'died') return event.c === you;
    // The player's craft isn't drawn in the past, and would drive through whom it runs over.
    if (event.e === 'hit') return event.d === 'crush';
    if (event.e !== 'boom' || !Array.isArray(event.p)) return false;
    return player.eyeWorld(eyes).distanceTo(centre.fromArray(event.p)) < event.r + BLAST_MARGIN;
  });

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
      else (isOwn ? now : later).push(...tracers);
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
