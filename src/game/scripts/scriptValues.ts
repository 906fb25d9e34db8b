import { copyValue } from './copyValue.ts';
import { isScriptName } from './scriptName.ts';

/** The default value of each type. */
const DEFAULTS = { number: 0, string: '', boolean: false, json: null, reference: null } as const;

type ValueType = keyof typeof DEFAULTS;

const isValueType = (type: unknown): boolean => typeof type === 'string' && Object.hasOwn(DEFAULTS, type);

interface ValueOptions {
  /** Default "number"; a "reference" points to an entity of the round. */
  readonly type?: ValueType;
  readonly default?: unknown;
  /** Each entity has its own value. */
  readonly perEntity?: boolean;
}

interface Definition {
  readonly type: ValueType;
  readonly perEntity: boolean;
  readonly initial: unknown;
}

/** The group that owns the values. */
interface Owner {
  /** Throws once the group is disposed. */
  active(): void;
  /** Resolves a value to an entity of the round; throws if there is none. */
  resolve(value: unknown): object;
  /** Returns the entity's handle for scripts. */
  reference(value: unknown): object;
  valueChanged(name: string): void;
}

const MAX_VALUES = 256;

/** Typed variables declared by a script. Values are copied on read and write. */
export class ScriptValues {
  readonly #owner: Owner;
  readonly #definitions = new Map<string, Definition>();
  readonly #shared = new Map<string, unknown>();
  #attached = new WeakMap<object, Map<string, unknown>>();

  constructor(owner: Owner) {
    this.#owner = owner;
  }

  define(name: string, options: ValueOptions = {}): void {
    this.#owner.active();
    if (!isScriptName(name) || this.#definitions.has(name) || this.#definitions.size >= MAX_VALUES) {
      throw new Error('Values need unique names (maximum 256)');
    }
    const { type = 'number', perEntity = false, default: initial } = options ?? {};
    if (!isValueType(type) || typeof perEntity !== 'boolean') {
      throw new Error('Invalid script value declaration');
    }
    const start = initial === undefined ? DEFAULTS[type] : initial;
    this.#definitions.set(name, { type, perEntity, initial: this.#check(type, start) });
  }

  /** Reading a reference to a removed entity throws. */
  get(name: string, entity?: unknown): unknown {
    const { definition, store } = this.#find(name, entity);
    return this.#check(definition.type, store.has(name) ? store.get(name) : definition.initial);
  }

  set(name: string, value: unknown, entity?: unknown): unknown {
    const { definition, store } = this.#find(name, entity);
    store.set(name, this.#check(definition.type, value));
    this.#owner.valueChanged(name);
    return this.get(name, entity);
  }

  add(name: string, amount: number, entity?: unknown): unknown {
    const before = this.get(name, entity);
    if (!Number.isFinite(amount) || typeof before !== 'number') throw new Error('Expected numbers');
    return this.set(name, before + amount, entity);
  }

  clear(): void {
    this.#definitions.clear();
    this.#shared.clear();
    this.#attached = new WeakMap();
  }

  #find(name: string, entity: unknown): { definition: Definition; store: Map<string, unknown> } {
    this.#owner.active();
    const definition = this.#definitions.get(name);
    if (!definition) throw new Error(`Unknown script value: ${name}`);
    if (definition.perEntity) return { definition, store: this.#storeOf(this.#owner.resolve(entity)) };
    if (entity !== undefined) throw new Error('Value is not attached to an entity');
    return { definition, store: this.#shared };
  }

  #storeOf(entity: object): Map<string, unknown> {
    let store = this.#attached.get(entity);
    if (!store) {
      store = new Map();
      this.#attached.set(entity, store);
    }
    return store;
  }

  /** Validates a value and returns what is stored or handed out: a copy, or a handle for references. */
  #check(type: ValueType, value: unknown): unknown {
    if (type === 'reference') return value == null ? null : this.#owner.reference(value);
    if (type !== 'json' && typeof value !== type) throw new Error('Unexpected script value type');
    return copyValue(value);
  }
}
