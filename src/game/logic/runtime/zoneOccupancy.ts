import { lerp } from '#core/math.ts';
import type { Vector3Like } from '#core/vector.ts';
import { ZoneReference } from '../language/values.ts';
import { inZone, type Zone } from '../language/zones.ts';
import type { Dispatch, HostCharacter, HostGameplay } from './host.ts';

/**
 * A zone that was placed on the ground begins a little above it, and whoever stands there is inside. A power of two keeps
 * the upper boundary exact.
 */
export const FOOTING_METRES = 1 / 16;

/** Metres between the samples of a character's path since the last poll. A longer path is a teleport. */
const PATH = { spacing: 0.5, longest: 6 };

export interface NamedZone {
  readonly reference: ZoneReference;
  /** The centre of its first box. */
  readonly position: Vector3Like;
  /** With the ground below them. */
  readonly boxes: [Zone, ...Zone[]];
  /** As of the last poll. */
  occupants: readonly HostCharacter[];
}

export interface Located extends Vector3Like {
  readonly body: HostCharacter;
}

export function namedZones(host: HostGameplay): Map<string, NamedZone> {
  const zones = new Map<string, NamedZone>();
  for (const placed of host.zones()) {
    const { name, position } = placed;
    const box = withFooting(placed);
    const zone = zones.get(name);
    if (zone) zone.boxes.push(box);
    else zones.set(name, { reference: new ZoneReference(name), position, boxes: [box], occupants: [] });
  }
  return zones;
}

function withFooting({ position: { x, y, z }, size: [width, height, depth], ...zone }: Zone): Zone {
  return {
    ...zone,
    position: { x, y: y - FOOTING_METRES / 2, z },
    size: [width, height + FOOTING_METRES, depth],
  };
}

export const locateAll = (host: HostGameplay): Located[] =>
  host.characters().map((body) => {
    const { x, y, z } = host.position(body);
    return { body, x, y, z };
  });

export function insideOf({ boxes }: NamedZone, characters: readonly Located[]): HostCharacter[] {
  // Broad phase: most characters are outside a square around all of the zone's boxes.
  const { x, z } = boxes[0].position;
  let reach = 0;
  for (const { position, size } of boxes)
    reach = Math.max(reach, Math.abs(position.x - x) + Math.abs(position.z - z) + (size[0] + size[2]) / 2);
  const inside: HostCharacter[] = [];
  for (const character of characters) {
    if (Math.abs(character.x - x) > reach || Math.abs(character.z - z) > reach) continue;
    if (boxes.some((box) => inZone(box, character))) inside.push(character.body);
  }
  return inside;
}

/** Samples the path to where a character is: fast vehicles pass a narrow zone between two polls. */
function samplePath(at: Located, from = at): Located[] {
  const length = Math.hypot(at.x - from.x, at.y - from.y, at.z - from.z);
  if (length <= PATH.spacing || length > PATH.longest) return [at];
  return Array.from({ length: Math.ceil(length / PATH.spacing) }, (_, n) => {
    const back = (n * PATH.spacing) / length;
    const [x, y, z] = [lerp(at.x, from.x, back), lerp(at.y, from.y, back), lerp(at.z, from.z, back)];
    return { body: at.body, x, y, z };
  });
}

/**
 * Dispatches an event for everyone who has entered or left a zone since the last poll. `last` has where the living were
 * then; whoever is teleported must be removed from it.
 */
export function pollZones(
  host: HostGameplay,
  zones: Iterable<NamedZone>,
  dispatch: Dispatch,
  last: Map<HostCharacter, Located>,
): void {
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
    characters ??= locateAll(host).flatMap((at) => samplePath(at, last.get(at.body)));
    const before = zone.occupants;
    const now = [...new Set(insideOf(zone, characters))];
    zone.occupants = now;
    announce('zoneEnter', zone, now, before);
    announce('zoneLeave', zone, before, now);
  }
  const places = locateAll(host);
  last.clear();
  for (const at of places) last.set(at.body, at);
}
