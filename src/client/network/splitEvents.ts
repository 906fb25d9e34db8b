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

/** An event. The player's hits, and a shot's flashes and tracers, come before the shot. */
export type EventGroup = readonly WireEvent[];

interface SplitEvents {
  readonly now: readonly EventGroup[];
  readonly later: readonly EventGroup[];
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

export function splitEvents(events: readonly WireEvent[], you: number | undefined): SplitEvents {
  const now: EventGroup[] = [];
  const later: EventGroup[] = [];
  // What a shot hits, its flashes and its tracers come just before the shot itself, which names the shooter.
  const hits: WireEvent[] = [];
  const tracers: Effect[] = [];
  for (const event of events) {
    const isNow = isImmediate(event, you);
    const isShot = event.e === 'shot' || event.e === 'vshot';
    if (isTracer(event)) tracers.push(event);
    else if (isNow && event.e === 'hit') hits.push(event);
    else if (isShot && isNow) now.push([...hits.splice(0), ...tracers.splice(0), event]);
    else (isNow ? now : later).push(isShot ? [...tracers.splice(0), event] : [event]);
  }
  return { now: [...now, hits], later: [...later, tracers] };
}

/**
 * The player has moved on since the server fired, so the flash would hang in the air beside the gun. Others hold theirs
 * lower than they see it themselves, which is where the server fires it.
 */
export function fromMuzzle(group: EventGroup, shooter?: Character, player?: Character): EventGroup {
  const shot = group.at(-1);
  if (shot?.e !== 'shot' || !shooter?.alive || shooter.item.id !== shot.i) return group;
  if ((weaponBlock(shooter.item.def)?.emitters.length ?? 1) > 1) return group;
  const pose = gunPose(shooter, shooter === player ? undefined : 'third');
  const muzzle = { v: pose.muzzle.toArray() };
  return group.map((event) => (isTracer(event) ? { ...event, a: [muzzle, ...event.a.slice(1)] } : event));
}

/** The seconds between two shots of the automatic gun that fired this one; 0 for other events. */
export function fireInterval(event: WireEvent | undefined, shooter: Character): number {
  const { item, vehicle } = shooter;
  if (event?.e === 'vshot') {
    const weapons = vehicle?.seatOf(shooter)?.weapons;
    return weapons?.find(({ def: { sound = 1 } }) => sound === event.r)?.def.interval ?? 0;
  }
  // The shooter may hold another item by now.
  if (event?.e !== 'shot' || event.i !== item.id || item.def.kind !== 'gun') return 0;
  return item.def.auto ? item.def.fireInterval : 0;
}
