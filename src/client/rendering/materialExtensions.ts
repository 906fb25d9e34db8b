// Adds shader code to every lit material of the world before it is first drawn, and takes it off again. Each
// extension edits the program after the material's own hook, in the order in which they were added.
import type {
  Material,
  Mesh,
  Object3D,
  WebGLProgramParametersWithUniforms,
  WebGLRenderer,
} from '#scene/three.ts';

export type Shader = WebGLProgramParametersWithUniforms;

export interface MaterialExtension {
  /** Part of the programs' cache key: it changes whenever the edit changes. */
  readonly id: string;
  active(): boolean;
  compile(shader: Shader, material: Material): void;
}

const LIT = [
  'isMeshStandardMaterial',
  'isMeshLambertMaterial',
  'isMeshPhongMaterial',
  'isMeshToonMaterial',
] as const;

/** Whether the scene's lights affect a material. */
export function isLitMaterial(material: Material): boolean {
  const kind = material as Material &
    Partial<Record<(typeof LIT)[number] | 'isShaderMaterial' | 'lights', boolean>>;
  return LIT.some((name) => kind[name] === true) || (kind.isShaderMaterial === true && kind.lights === true);
}

/** Materials with different hooks never share a program, so every hook has a number. */
const hookNumbers = new WeakMap<object, number>();
let nextHookNumber = 0;
function hookNumber(hook: object): number {
  let number = hookNumbers.get(hook);
  if (number === undefined) {
    number = nextHookNumber++;
    hookNumbers.set(hook, number);
  }
  return number;
}

export class MaterialExtensions {
  /** The extensions of the last frame. */
  activeIds = '';
  readonly #renderer: WebGLRenderer;
  readonly #extensions: MaterialExtension[] = [];
  /** The extended materials, each with the function that restores its original hook and cache key. */
  readonly #tracked = new Map<Material, () => void>();
  #active: readonly MaterialExtension[] = [];

  constructor(renderer: WebGLRenderer) {
    this.#renderer = renderer;
  }

  add(extension: MaterialExtension): void {
    this.#extensions.push(extension);
  }

  /** Call once before drawing; returns a callback for every visible object, if one is needed. */
  prepareFrame(): ((object: Object3D) => void) | undefined {
    const ids = this.#extensions.reduce(
      (joined, extension) => (extension.active() ? `${joined}${joined && '|'}${extension.id}` : joined),
      '',
    );
    if (ids !== this.activeIds) {
      this.activeIds = ids;
      this.#active = this.#extensions.filter((extension) => extension.active());
      if (ids === '') this.#releaseAll();
      else for (const material of this.#tracked.keys()) material.needsUpdate = true;
    }
    return ids === '' ? undefined : this.#prepare;
  }

  dispose(): void {
    this.#releaseAll();
    this.activeIds = '';
    this.#active = [];
  }

  readonly #prepare = (object: Object3D): void => {
    const { isMesh, material } = object as Partial<Mesh>;
    if (!isMesh || !material) return;
    if (Array.isArray(material)) for (const each of material) this.#track(each);
    else this.#track(material);
  };

  #track(material: Material): void {
    if (this.#tracked.has(material) || !isLitMaterial(material)) return;
    const { onBeforeCompile: ownHook, customProgramCacheKey: ownKey } = material;
    let released = false;
    const hook = (shader: Shader, renderer: WebGLRenderer) => {
      ownHook.call(material, shader, renderer);
      // Materials can be shared with another stage, which has extensions of its own.
      if (released || renderer !== this.#renderer) return;
      for (const extension of this.#active) extension.compile(shader, material);
    };
    const key = () => `${ownKey.call(material)}|${hookNumber(ownHook)}|${this.activeIds}`;
    hookNumbers.set(hook, hookNumber(ownHook));
    const undo = [
      replace(material, 'onBeforeCompile', hook),
      replace(material, 'customProgramCacheKey', key),
    ];
    const release = () => {
      released = true;
      material.removeEventListener('dispose', release);
      this.#tracked.delete(material);
      for (const step of undo) step();
      material.needsUpdate = true;
    };
    material.addEventListener('dispose', release);
    this.#tracked.set(material, release);
    material.needsUpdate = true;
  }

  #releaseAll(): void {
    for (const release of [...this.#tracked.values()]) release();
  }
}

/** Patches a material's method. Returns a function that restores it, unless it has been patched again since. */
function replace<Key extends 'onBeforeCompile' | 'customProgramCacheKey'>(
  material: Material,
  key: Key,
  value: Material[Key],
): () => void {
  const own = Object.hasOwn(material, key);
  const before = material[key];
  material[key] = value;
  return () => {
    if (material[key] !== value) return;
    if (own) material[key] = before;
    else Reflect.deleteProperty(material, key);
  };
}
