import { assert } from '#core/checks.ts';
import type { VariableServices } from '../language/services.ts';
import {
  ALL_PLAYERS,
  ALL_TEAMS,
  CharacterReference,
  GroupReference,
  PlayerReference,
  SERVER,
  TeamReference,
  WORLD,
} from '../language/values.ts';
import type { LogicRuntimeHost } from './host.ts';
import type { References } from './references.ts';

/** Values by variable. A subject has a variable once its key is there, even without a value. */
type Values = Map<unknown, unknown>;

const NO_SUBJECT = 'Choose an existing subject for this variable.';
/** Subjects that are gone are swept out whenever their number has doubled. */
const MIN_SWEEP_SIZE = 64;

const keyOf = (subject: unknown): unknown => (subject instanceof TeamReference ? subject.id : subject);
const isEntity = (subject: unknown): boolean =>
  subject instanceof PlayerReference || subject instanceof CharacterReference;

/** One value for each variable and subject. What is given to all teams or all players also covers later ones. */
export class Variables implements VariableServices {
  readonly #host: LogicRuntimeHost;
  readonly #references: References;
  readonly #subjects = new Map<unknown, Values>();
  #sweepAt = MIN_SWEEP_SIZE;

  constructor(host: LogicRuntimeHost, references: References) {
    this.#host = host;
    this.#references = references;
    this.#subjects.set(SERVER, host.serverVariables ?? new Map());
  }

  readonly give = (variable: unknown, subject: unknown): void => {
    assert(subject === ALL_TEAMS || subject === ALL_PLAYERS || this.#exists(subject), NO_SUBJECT);
    const values = this.#valuesOf(subject);
    if (!values.has(variable)) values.set(variable, undefined);
  };

  /** Undefined for whatever was never set. */
  readonly read = (variable: unknown, subject: unknown): unknown =>
    typeof subject === 'string' ? undefined : this.#subjects.get(keyOf(subject))?.get(variable);

  readonly write = (variable: unknown, subject: unknown, value: unknown): void => {
    assert(this.#exists(subject), NO_SUBJECT);
    const isGiven = [keyOf(subject), this.#tokenOver(subject)].some((key) =>
      this.#subjects.get(key)?.has(variable),
    );
    assert(isGiven, 'Give this variable to its subject first.');
    this.#valuesOf(subject).set(variable, value);
  };

  /** Every variable of every subject that exists. */
  entries(): { variable: unknown; subject: unknown; value: unknown }[] {
    const subjects = new Set([
      ...this.#subjects.keys(),
      ...this.#host.listTeams(),
      ...this.#host.players().map((player) => this.#references.player(player)),
    ]);
    return [...subjects].flatMap((key) => {
      const subject = typeof key === 'string' ? new TeamReference(key) : key;
      if (!this.#exists(subject)) return [];
      const values = new Map([
        ...(this.#subjects.get(this.#tokenOver(subject)) ?? []),
        ...(this.#subjects.get(key) ?? []),
      ]);
      return Array.from(values, ([variable, value]) => ({ variable, subject, value }));
    });
  }

  #exists(subject: unknown): boolean {
    if (subject instanceof TeamReference) return this.#host.hasTeam(subject.id);
    if (isEntity(subject)) return this.#references.entity(subject) !== undefined;
    return subject === WORLD || subject === SERVER || subject instanceof GroupReference;
  }

  #tokenOver(subject: unknown): symbol | undefined {
    if (subject instanceof TeamReference) return ALL_TEAMS;
    return subject instanceof PlayerReference || this.#references.playerOf(subject) ? ALL_PLAYERS : undefined;
  }

  #valuesOf(subject: unknown): Values {
    const subjects = this.#subjects;
    if (subjects.size >= this.#sweepAt) {
      for (const key of subjects.keys()) if (isEntity(key) && !this.#exists(key)) subjects.delete(key);
      this.#sweepAt = Math.max(MIN_SWEEP_SIZE, 2 * subjects.size);
    }
    const values = subjects.get(keyOf(subject)) ?? new Map();
    subjects.set(keyOf(subject), values);
    return values;
  }
}
