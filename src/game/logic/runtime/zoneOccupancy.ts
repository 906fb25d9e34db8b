import { type Point, ZoneReference } from '../language/values.ts';
import { inZone, type Zone } from '../language/zones.ts';
import type { Dispatch, HostCharacter, HostGameplay } from './host.ts';

export interface NamedZone {
  readonly reference: ZoneReference;
  readonly boxes: [Zone, ...Zone[]];
  /** As of the last poll. */
  occupants: readonly HostCharacter[];
}

interface Located {
  readonly body: HostCharacter;
  readonly at: Point;
}

export function namedZones(host: HostGameplay): Map<string, NamedZone> {
  const zones = new Map<string, NamedZone>();
  for (const box of host.zones()) {
    const zone = zones.get(box.name);
    if (zone) zone.boxes.push(box);
    else zones.set(box.name, { reference: new ZoneReference(box.name), boxes: [box], occupants: [] });
  }
  return zones;
}

export const locateAll = (host: HostGameplay): Located[] =>
  host.characters().map((body) => ({ body, at: host.position(body) }));

export function insideOf({ boxes }: NamedZone, characters: readonly Located[]): HostCharacter[] {
  const inside: HostCharacter[] = [];
  for (const { body, at } of characters) {
    for (const box of boxes) {
      if (!inZone(box, at)) continue;
      inside.push(body);
      break;
    }
  }
  return inside;
}

/** Dispatches an event for everyone who has entered or left a zone since the last poll. */
export function pollZones(host: HostGameplay, zones: Iterable<NamedZone>, dispatch: Dispatch): void {
  let characters: Located[] | undefined;
  const announce = (
    event: string,
    zone: NamedZone,
    these: readonly HostCharacter[],
    except: readonly HostCharacter[],
  ): void => {
    for (const character of these) {
      if (except.includes(character)) continue;
      dispatch(event, { zone: zone.reference, character });
      // The stacks may have moved or killed anyone.
      characters = undefined;
    }
  };
  for (const zone of zones) {
    characters ??= locateAll(host);
    const before = zone.occupants;
    const now = insideOf(zone, characters);
    zone.occupants = now;
    announce('zoneEnter', zone, now, before);
    announce('zoneLeave', zone, before, now);
  }
}
