/*
 * Picks one NPC and describes its brain as lines of text, which an overlay shows. Each frame
 * offers the overlay a function instead of a text, so the search through the characters runs only
 * when a redraw is due. The choice depends on distance and on where the player looks; the text
 * then covers the role, the active behavior, navigation, the origin of the role's fields and the
 * behavior scores.
 */
import { V } from '#core/vector.ts';
import type { RoleRegistry } from '#game/roles/roleRegistry.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { Brain } from '#simulation/npc/brain/brain.ts';
import type { HasRemote } from '#simulation/world.ts';
import { DebugOverlay } from './debugOverlay.ts';

const REDRAW_MS = 250;
/**
 * Must stay below the penalty in AHEAD. Otherwise a close NPC outside the cone could rank before a
 * distant one inside it.
 */
const RANGE_METRES = 100;
/** The cosine of the cone around the look direction, and the rank added outside it. */
const AHEAD = { cos: 0.9, penalty: 1000 };

export interface InspectedWorld extends HasRemote {
  readonly player: Character | undefined;
  readonly characters: readonly Character[];
  readonly packages: { readonly roles: Pick<RoleRegistry, 'has' | 'inspect'> };
}

/** Describes the brain of the NPC that the player looks at. Toggled by F4. */
export class NpcInspector extends DebugOverlay {
  readonly #world: InspectedWorld;

  constructor(page: Document, world: InspectedWorld) {
    // Combinations with these modifiers, such as Alt+F4, are left to the browser or system.
    super(page, 'npcInspector', (key) => key.code === 'F4' && !key.altKey && !key.ctrlKey && !key.metaKey);
    this.#world = world;
  }

  frame(): void {
    this.redraw(REDRAW_MS, () => inspectorText(this.#world));
  }
}

/** The nearest NPC near the line of sight, or else the nearest in range. */
export function inspectedNpc({ player, characters, remote }: InspectedWorld): Character | undefined {
  if (!player || remote) return undefined;
  const eye = player.eyeWorld(new V());
  const look = player.lookDir(new V());
  const offset = new V();
  let best: Character | undefined;
  let bestRank = Infinity;
  for (const other of characters) {
    if (other === player || !other.alive || other.removed || !(other.brain instanceof Brain)) continue;
    // Leaves in offset the vector from the player's eye to the other's, which the next line needs.
    const distance = other.eyeWorld(offset).sub(eye).length();
    // The dot product with a unit look vector is the distance times the cosine, so this avoids a
    // division. A cosine of 0.9 is about 26 degrees to each side. At distance 0 there is no
    // direction, and the NPC counts as ahead.
    const isAhead = distance === 0 || look.dot(offset) > AHEAD.cos * distance;
    const rank = distance + (isAhead ? 0 : AHEAD.penalty);
    // The range applies to the distance, not to the rank, or the penalty would rule out everyone
    // outside the cone. An NPC 30 m away outside it ranks 1030 and loses to one 90 m ahead. On a
    // tie the first one found stays.
    if (distance > RANGE_METRES || rank >= bestRank) continue;
    best = other;
    bestRank = rank;
  }
  return best;
}

export const inspectorText = (world: InspectedWorld): string =>
  ['F4 · NPC inspector', ...describe(world)].join('\n');

function describe(world: InspectedWorld): string[] {
  if (world.remote) return ['Available in local play. Server brains are not replicated.'];
  const brain = inspectedNpc(world)?.brain;
  if (!(brain instanceof Brain)) return ['Look toward an NPC within 100m (nearest NPC is the fallback).'];
  const { role, equippedRole, active = 'none', pause, navigation, behaviors } = brain.inspect();
  return [
    `${brain.c.name || 'NPC'} #${brain.c.id} · ${role}`,
    `Equipped: ${equippedRole ?? 'none'} · ${equippedRole === role ? 'matches brain' : 'ROLE/BRAIN MISMATCH'}`,
    `Active: ${active}${pause ? ` · ${pause}` : ''}`,
    `Navigation: ${navigation.failed ? 'failed' : navigation.waiting ? 'waiting' : 'ready'}`,
    ...provenance(world, brain),
    'Behavior · weighted score · result',
    ...behaviors.map(
      ({ id, score, weight, status }) => `${id} · ${Number(score.toFixed(2))} (×${weight}) · ${status}`,
    ),
  ];
}

function provenance({ packages: { roles } }: InspectedWorld, { role }: Brain): string[] {
  // A brain can hold a role that the registry doesn't have. Its own chain and owner are shown
  // then, without patches or overrides.
  const registered = roles.has(role.id) ? roles.inspect(role.id) : undefined;
  const inheritance = `Inheritance: ${(registered ?? role).chain.join(' → ')}`;
  if (!registered) return [inheritance, `Role snapshot from ${role.owner} (outside current mode registry)`];
  return [
    inheritance,
    ...registered.layers
      .filter(({ kind }) => kind === 'patch')
      .map((patch) => `Patch: ${patch.package} → ${patch.role}: ${patch.fields.join(', ')}`),
    ...registered.overrides.map(
      ({ field, previous, next }) => `Override ${field}: ${previous.package} → ${next.package}`,
    ),
  ];
}
