import { assert } from '#core/checks.ts';
import { withFields } from '#core/plainData.ts';
import { type NpcActionDefinition, validId } from './task.ts';

/** A task that holds all three owns the whole character. */
export const INITIAL_RESOURCES: readonly string[] = Object.freeze(['movement', 'aim', 'equipment']);

const MAX_RESOURCES = 128;
const MAX_ACTION_TYPES = 256;

export interface ActionListing {
  readonly type: string;
  readonly label: string;
  readonly resources: string[];
  readonly target: string;
}

/** The resources and action types of one NPC controller. Neither can be removed or replaced. */
export class ActionRegistry<Context> {
  readonly #resources = new Set(INITIAL_RESOURCES);
  readonly #definitions = new Map<string, NpcActionDefinition<Context>>();

  /** Registers an extension resource, unless it exists. */
  resource(id: string): void {
    assert(validId(id) && id.includes('.'), 'Extension resource needs a namespaced ID');
    const resources = this.#resources;
    assert(resources.has(id) || resources.size < MAX_RESOURCES, 'NPC resource registry budget exceeded');
    resources.add(id);
  }

  define(type: string, definition: NpcActionDefinition<Context>): void {
    const definitions = this.#definitions;
    assert(validId(type) && !definitions.has(type), `Invalid or duplicate NPC action: ${String(type)}`);
    assert(definitions.size < MAX_ACTION_TYPES, 'NPC action registry budget exceeded');
    const resources = definition?.resources;
    assert(
      Array.isArray(resources) && resources.length > 0 && typeof definition.tick === 'function',
      'Action needs explicit resources and tick',
    );
    for (const id of resources) assert(this.#resources.has(id), `Unknown NPC resource: ${String(id)}`);
    for (const hook of ['validate', 'start', 'stop'] as const) {
      assert(
        definition[hook] === undefined || typeof definition[hook] === 'function',
        `Invalid action ${hook}`,
      );
    }
    assert(new Set(resources).size === resources.length, 'Action resources must be unique');
    const stored = withFields(definition, { resources: Object.freeze([...resources]) });
    definitions.set(type, Object.freeze(stored));
  }

  get(type: string): NpcActionDefinition<Context> {
    const definition = this.#definitions.get(type);
    if (!definition) throw new Error(`Unsupported NPC action: ${String(type)}`);
    return definition;
  }

  /** Lists the public action types in definition order. */
  inspect(): ActionListing[] {
    return [...this.#definitions]
      .filter(([, { internal }]) => !internal)
      .map(([type, { label, resources, target }]) => ({
        type,
        label: label ?? type,
        resources: [...resources],
        target: target ?? 'optional',
      }));
  }
}
