import { reportMisspelling } from '#content/packages/reportMistake.ts';
import { isColor } from '#core/checks.ts';
import { applyRoleLook } from '#game/roles/roleLook.ts';
import { FACTION_FIELDS, type FactionDefinition } from '#game/world/factions/factions.ts';
import type { Relation } from '#game/world/factions/relations.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { ActorRef } from '../characters/actorHandles.ts';
import type { ServiceContext } from '../serviceContext.ts';

/** The factions of this round and their relations. */
export interface FactionServices {
  define(id: string, definition?: FactionDefinition): void;
  /** The relation of a toward b, by faction alone: "neutral" with nobody, such as the attacker of an accident. */
  relation(a: ActorRef | string | null | undefined, b: ActorRef | string | null | undefined): Relation;
  list(): string[];
  has(id: string): boolean;
  /** Sets the mutual relation of two factions. */
  setRelationship(left: string, right: string, relation: Relation): void;
  /** The character's true faction, including a secret one. */
  of(actor: ActorRef): string | undefined;
  /** Moves the character to another faction and updates its look. */
  set(actor: ActorRef, id: string): void;
  /** Sets or clears a secret faction. Not replicated. */
  secret(actor: ActorRef, id?: string | null): void;
  /** Makes a hostile to b for some seconds. Never shortens an existing grudge. */
  grudge(a: ActorRef, b: ActorRef, seconds?: number): void;
  /** Clears a's grudge against b, or all of a's grudges. */
  forgive(a: ActorRef, b?: ActorRef | null): void;
  holdsGrudge(a: ActorRef, b: ActorRef): boolean;
  /** Whether a would fight b. */
  isTarget(a: ActorRef, b: ActorRef): boolean;
}

export function createFactionServices({ world, active, actor, duration }: ServiceContext): FactionServices {
  const { factions } = world;
  const side = (value: ActorRef | string | null | undefined): Character | string | null | undefined => {
    // An attacker may have left since.
    if (!value || (value as Partial<Character>).removed) return value as Character | null | undefined;
    if (typeof value !== 'string') return actor(value);
    factions.reportMisspelt(value);
    return value;
  };
  return Object.freeze<FactionServices>({
    define(id, definition) {
      active();
      factions.define(id, definition);
      reportMisspelling(`The faction "${id}"`, definition, FACTION_FIELDS);
    },
    relation(a, b) {
      active();
      return factions.relation(side(a), side(b));
    },
    list() {
      active();
      return factions.list();
    },
    has(id) {
      active();
      return factions.has(id);
    },
    setRelationship(left, right, relation) {
      active();
      factions.setRelationship(left, right, relation);
    },
    of: (who) => factions.of(actor(who)),
    set(who, id) {
      const character = actor(who);
      if (typeof id !== 'string' || id === '') throw new Error('Expected a faction id');
      factions.reportMisspelt(id);
      character.team = id;
      const color = factions.get(id)?.color;
      if (isColor(color)) character.teamColor = color;
      applyRoleLook(character);
    },
    secret(who, id) {
      const character = actor(who);
      if (id != null && typeof id !== 'string') throw new Error('Expected a faction id or null');
      if (id != null) factions.reportMisspelt(id);
      factions.setSecret(character, id ?? undefined);
    },
    grudge(a, b, seconds) {
      const [holder, against] = [actor(a), actor(b)];
      factions.grudge(holder, against, seconds === undefined ? undefined : duration(seconds));
    },
    forgive(a, b) {
      const holder = actor(a);
      factions.forgive(holder, b == null ? undefined : actor(b));
    },
    holdsGrudge: (a, b) => factions.holdsGrudge(actor(a), actor(b)),
    isTarget: (a, b) => factions.isTarget(actor(a), actor(b)),
  });
}
