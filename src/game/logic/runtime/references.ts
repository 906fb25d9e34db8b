import { assert } from '#core/checks.ts';
import type { StackContext } from '../language/services.ts';
import { CharacterReference, ObjectReference, PlayerReference } from '../language/values.ts';
import type { HostCharacter, HostPlayer } from './host.ts';

/** The members of a payload that hold host objects. */
const PAYLOAD_REFERENCES = Object.entries({
  character: CharacterReference,
  killer: CharacterReference,
  attacker: CharacterReference,
  participant: PlayerReference,
  object: ObjectReference,
});

/** Keeps one opaque reference for each participant, body and object, so that references compare by identity. */
export class References {
  readonly #references = new WeakMap<object, object>();
  readonly #entities = new WeakMap<object, object>();

  character(body: HostCharacter): CharacterReference {
    return this.#of(body, CharacterReference);
  }
  player(participant: object): PlayerReference {
    return this.#of(participant, PlayerReference);
  }
  object(object: object): ObjectReference {
    return this.#of(object, ObjectReference);
  }

  /** The host object behind a reference, unless it is gone. */
  entity(value: unknown): object | undefined {
    const entity: { removed?: boolean } | undefined = this.#entities.get(value as object);
    return entity?.removed ? undefined : entity;
  }
  body(value: unknown): HostCharacter | undefined {
    return value instanceof CharacterReference
      ? (this.entity(value) as HostCharacter | undefined)
      : undefined;
  }
  participant(value: unknown): HostPlayer | undefined {
    return value instanceof PlayerReference ? (this.entity(value) as HostPlayer | undefined) : undefined;
  }
  requireBody(value: unknown): HostCharacter {
    const body = this.body(value);
    assert(body, 'Choose an existing character.');
    return body;
  }

  playerOf(character: unknown): PlayerReference | undefined {
    const participant = this.body(character)?.participant;
    return participant ? this.player(participant) : undefined;
  }
  characterOf(player: unknown): CharacterReference | undefined {
    const body = this.participant(player)?.character;
    return body ? this.character(body) : undefined;
  }

  /** Invalidates the participant's reference. They get another if they come back. */
  forget(participant: HostPlayer): void {
    this.#entities.delete(this.player(participant));
    this.#references.delete(participant);
  }

  /** An event's payload, with references in place of host objects, and the player whom the character belongs to now. */
  context(payload: StackContext): StackContext {
    const context = { ...payload };
    for (const [key, Kind] of PAYLOAD_REFERENCES) {
      const entity = payload[key];
      context[key] = entity && typeof entity === 'object' ? this.#of<object>(entity, Kind) : undefined;
    }
    // A body loses its player when they respawn, perhaps while the stack waits.
    context.participant ??= this.playerOf(context.character);
    return context;
  }

  #of<Kind extends object>(entity: object, Kind: new () => Kind): Kind {
    const known = this.#references.get(entity);
    if (known) return known as Kind;
    const reference = new Kind();
    this.#references.set(entity, Object.freeze(reference));
    this.#entities.set(reference, entity);
    return reference;
  }
}
