/*
 * Keeps a world's object definitions by ID, each with the owner that defined it. A new registry
 * starts with the built-ins, which pass the same validator as package definitions and gain the
 * same defaults. Entries are added by `define` and never replaced there, while readers get copies,
 * so changing a result leaves the registry as it was.
 */
import type { CleanUp } from '#core/disposal.ts';
import { cloneData, freezeData } from '#core/plainData.ts';
import { captureGrowth, type Restorable } from '#core/restorable.ts';
import { isModelId } from '../ids.ts';
import { type AuthoredObject, type ObjectDefinition, objectDefinition } from './objectDefinition.ts';

/**
 * `satisfies` checks the entries against the authored form while keeping their literal keys, from
 * which the ID type is derived.
 */
const builtins = {
  'engine.button': {
    label: 'Switch',
    size: [0.3, 0.3, 0.15],
    color: 0xe16d48,
    physics: { mode: 'fixed', mass: 1 },
    components: { switch: { initial: false, label: 'Toggle switch' } },
  },
  'engine.lamp': {
    label: 'Lamp',
    size: [0.35, 0.35, 0.35],
    color: 0xe2d8ba,
    physics: { mode: 'dynamic', mass: 2 },
    components: { light: { type: 'point', color: 0xffdfaf, intensity: 2, range: 12, on: false } },
  },
  'engine.crate': {
    label: 'Breakable crate',
    size: [1, 1, 1],
    color: 0x936744,
    physics: { mode: 'dynamic', mass: 20 },
    components: { health: { maximum: 100 } },
  },
  'engine.trigger': {
    label: 'Trigger area',
    size: [0.2, 0.2, 0.2],
    color: 0x52bca4,
    physics: { mode: 'none', mass: 1 },
    components: { trigger: { radius: 3 } },
  },
} as const satisfies Record<string, AuthoredObject>;

export type BuiltinObjectId = keyof typeof builtins;

/** The built-in object definitions. */
export const BUILTIN_OBJECTS: Readonly<Record<BuiltinObjectId, AuthoredObject>> = freezeData(builtins);

interface OwnedDefinition {
  readonly owner: string;
  readonly definition: ObjectDefinition;
}

/** The object definition registry of a world: the built-ins plus those that packages define. */
export class ObjectDefinitions implements Restorable {
  readonly definitions = new Map<string, OwnedDefinition>(
    Object.entries(BUILTIN_OBJECTS).map(([id, definition]) => [
      id,
      { owner: 'engine', definition: objectDefinition(definition) },
    ]),
  );

  /**
   * Call this before packages define anything that may have to be undone; the returned function
   * takes the later additions back out.
   */
  capture(): CleanUp {
    return captureGrowth(this.definitions);
  }

  /**
   * The value is validated before the map is written, so a definition that throws leaves the ID
   * free. For owner `pkg`, `pkg.crate` fits and `other.crate` doesn't.
   */
  define(owner: string, id: string, value: unknown): string {
    if (!isModelId(id) || !id.startsWith(`${owner}.`)) {
      throw new Error('Object ID must start with package ID and a dot');
    }
    if (this.definitions.has(id)) throw new Error(`Object already defined: ${id}`);
    this.definitions.set(id, { owner, definition: objectDefinition(value) });
    return id;
  }

  get(id: string): ObjectDefinition {
    const known = this.definitions.get(id);
    if (!known) throw new Error(`Unknown object definition: ${id}`);
    return cloneData(known.definition);
  }

  /**
   * Entries come in order of definition, built-ins first.
   */
  list(): ({ id: string; owner: string } & ObjectDefinition)[] {
    return Array.from(this.definitions, ([id, { owner, definition }]) => ({
      id,
      owner,
      ...cloneData(definition),
    }));
  }
}
