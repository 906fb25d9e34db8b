import { reportMistake } from '#content/packages/reportMistake.ts';
import { isColor } from '#core/checks.ts';
import { presentFields, recordKeys, textOf } from '#core/plainData.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Actor } from '#simulation/world.ts';
import { type GrudgeWorld, holdsGrudge, reactionOf, rememberHit } from './grudges.ts';
import { misspeltFaction } from './misspeltFaction.ts';
import { FACTIONS, isRelation, type Relation } from './relations.ts';

/** A faction as a mode defines it. */
export interface FactionDefinition {
  /** Defaults to its id. */
  readonly label?: string;
  /** 0xRRGGBB. */
  readonly color?: number;
  /** By faction id. */
  readonly relations?: Readonly<Record<string, Relation>>;
  /** The relation to factions not listed in `relations`. */
  readonly default?: Relation;
}

export const FACTION_FIELDS = recordKeys<keyof FactionDefinition>({
  label: true,
  color: true,
  relations: true,
  default: true,
});

export interface Faction {
  readonly label: string;
  readonly color: number | undefined;
  readonly relations: Map<string, Relation>;
  readonly default: Relation | undefined;
}

/**
 * The factions of the round and their relations. A character's faction is its team, unless it has a secret one. Secret
 * factions and grudges are not replicated.
 */
export class Factions {
  readonly #world: GrudgeWorld;
  readonly #factions = new Map<string, Faction>();
  #secrets = new WeakMap<object, string>();
  /** The ids that `reportMisspelt` has compared with the defined ones, which is slow. */
  readonly #checked = new Set<string>();

  constructor(world: GrudgeWorld) {
    this.#world = world;
  }

  /** Clears the previous round's factions and defines the new ones. */
  begin(definitions: Readonly<Record<string, FactionDefinition>> = {}): void {
    this.#factions.clear();
    this.#secrets = new WeakMap();
    for (const [id, definition] of Object.entries(definitions)) this.define(id, definition);
  }

  define(id: string, { label = id, color, relations = {}, default: other }: FactionDefinition = {}): void {
    if (typeof id !== 'string' || id === '') throw new Error('A faction needs an id');
    for (const [to, relation] of Object.entries(relations)) {
      if (isRelation(relation)) continue;
      throw new Error(`Faction ${id}: relation to ${to} must be ally, neutral or hostile`);
    }
    if (other !== undefined && !isRelation(other)) {
      throw new Error(`Faction ${id}: default must be ally, neutral or hostile`);
    }
    this.#checked.clear();
    this.#factions.set(id, { label, color, relations: new Map(Object.entries(relations)), default: other });
  }

  /** Sets the mutual relation of two factions. */
  setRelationship(left: string, right: string, relation: Relation): void {
    if (!isRelation(relation)) throw new Error('Choose ally, neutral or hostile.');
    const [one, other] = [this.get(left), this.get(right)];
    if (!one || !other) throw new Error('Define both factions before setting their relationship.');
    if (left === right && relation !== 'ally') throw new Error('A faction is always friendly with itself.');
    one.relations.set(right, relation);
    other.relations.set(left, relation);
  }

  /** Reports an id that was probably meant to be that of a defined faction. Others are teams without one. */
  reportMisspelt(id: string): void {
    if (this.#checked.has(id)) return;
    this.#checked.add(id);
    const problem = misspeltFaction(id, this.#factions);
    if (problem !== undefined) reportMistake(problem);
  }

  has(id: string): boolean {
    return this.#factions.has(id);
  }

  get(id: string): Faction | undefined {
    return this.#factions.get(id);
  }

  /** The ids, in definition order. */
  list(): string[] {
    return [...this.#factions.keys()];
  }

  /** All of them in plain data, as `begin` takes them. What scripts define as labels and colours is never checked. */
  definitions(): Record<string, FactionDefinition> {
    const entries = [...this.#factions].map(([id, { label, color, relations, default: other }]) => [
      id,
      presentFields({
        label: textOf(label),
        color: isColor(color) ? color : undefined,
        relations: Object.fromEntries(relations),
        default: other,
      }),
    ]);
    return Object.fromEntries(entries);
  }

  /** A character's faction; a faction id passes through. Nobody has none. */
  of(who: Character | string | null | undefined): string | undefined {
    if (!who || typeof who === 'string') return who ?? undefined;
    return this.#secrets.get(who) ?? who.team;
  }

  /** Sets or clears a character's secret faction. */
  setSecret(character: Character, id?: string): void {
    if (id === undefined) this.#secrets.delete(character);
    else this.#secrets.set(character, id);
  }

  secretOf(character: Character): string | undefined {
    return this.#secrets.get(character);
  }

  /** The relation of a toward b, which may be asymmetric. */
  relation(a: Character | string | null | undefined, b: Character | string | null | undefined): Relation {
    const from = this.of(a);
    const to = this.of(b);
    if (a && a === b) return 'ally';
    if (!from || !to) return FACTIONS.defaultRelation;
    if (from === to) return 'ally';
    const side = this.get(from);
    return (
      side?.relations.get(to) ??
      this.get(to)?.relations.get(from) ??
      side?.default ??
      FACTIONS.defaultRelation
    );
  }

  /** Gives a a grudge against b for some seconds. Never shortens an existing grudge. */
  grudge(a: Character | undefined, b: Actor | undefined, seconds: number = FACTIONS.grudgeSeconds): void {
    if (!a || !b || a === b) return;
    a.grudges.set(b, Math.max(a.grudges.get(b) ?? 0, this.#world.time + seconds));
  }

  holdsGrudge(a: Character, b: Actor): boolean {
    return holdsGrudge(a, b, this.#world.time);
  }

  /** Clears a's grudge against b, or all of a's grudges. */
  forgive(a: Character, b?: Actor): void {
    if (b) a.grudges.delete(b);
    else a.grudges.clear();
  }

  /** Gives grudges to the victim of a hit and to concerned witnesses. */
  onHurt(victim: Character, attacker: Character | undefined): void {
    if (attacker && attacker !== victim) rememberHit(this, this.#world, victim, attacker);
  }

  /** Whether c would fight o, given its reaction, relation and grudges. */
  isTarget(c: Character, o: Character | undefined): boolean {
    if (!o || o === c || !o.alive || o.removed) return false;
    const reaction = reactionOf(c);
    if (reaction === 'flee' || reaction === 'surrender') return false;
    const relation = this.relation(c, o);
    if (reaction === 'attack') return relation !== 'ally' || this.holdsGrudge(c, o);
    if (relation === 'hostile') return true;
    return this.holdsGrudge(c, o) && (relation !== 'ally' || this.#world.friendlyFire);
  }
}
