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
  /** Prepares a material before it compiles. */
  install?(material: Material): void;
  compile(shader: Shader, material: Material): void;
  /** Undoes `install`. */
  uninstall?(material: Material): void;
}

interface Tracked {
  readonly compileHook: Material['onBeforeCompile'];
  readonly cacheKey: Material['customProgramCacheKey'];
  /** Whether the material had a hook and a key of its own, beside those of its class. */
  readonly own: { readonly hook: boolean; readonly key: boolean };
  readonly installed: Set<MaterialExtension>;
  readonly forget: () => void;
}

const LIT = [
  'isMeshStandardMaterial',
  'isMeshLambertMaterial',
  'isMeshPhongMaterial',
  'isMeshToonMaterial',
] as const;

/** Whether the lights of the scene fall on a material. */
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
  readonly #extensions: MaterialExtension[] = [];
  readonly #tracked = new Map<Material, Tracked>();
  #active: readonly MaterialExtension[] = [];

  add<Extension extends MaterialExtension>(extension: Extension): Extension {
    this.#extensions.push(extension);
    return extension;
  }

  /** Call once before drawing; answers what to call with every visible object, if anything. */
  prepareFrame(): ((object: Object3D) => void) | undefined {
    const active = this.#extensions.filter((extension) => extension.active());
    const ids = active.map(({ id }) => id).join('|');
    if (ids !== this.activeIds) {
      this.activeIds = ids;
      this.#active = active;
      for (const [material, state] of this.#tracked) this.#apply(material, state, active);
    }
    return active.length > 0 ? this.#prepare : undefined;
  }

  /** Gives every material its own hook and key back. */
  dispose(): void {
    for (const { forget } of [...this.#tracked.values()]) forget();
    this.activeIds = '';
    this.#active = [];
  }

  readonly #prepare = (object: Object3D): void => {
    const { material } = object as Partial<Mesh>;
    if (material === undefined || !(object as Partial<Mesh>).isMesh) return;
    if (Array.isArray(material)) for (const each of material) this.#track(each);
    else this.#track(material);
  };

  #track(material: Material): void {
    if (this.#tracked.has(material) || !isLitMaterial(material)) return;
    const state: Tracked = {
      compileHook: material.onBeforeCompile,
      cacheKey: material.customProgramCacheKey,
      own: {
        hook: Object.hasOwn(material, 'onBeforeCompile'),
        key: Object.hasOwn(material, 'customProgramCacheKey'),
      },
      installed: new Set(),
      forget: () => {
        this.#apply(material, state, []);
        material.removeEventListener('dispose', state.forget);
        this.#tracked.delete(material);
      },
    };
    material.addEventListener('dispose', state.forget);
    this.#tracked.set(material, state);
    this.#apply(material, state, this.#active);
  }

  #apply(material: Material, state: Tracked, active: readonly MaterialExtension[]): void {
    const { installed, compileHook, cacheKey, own } = state;
    for (const extension of installed) {
      if (active.includes(extension)) continue;
      extension.uninstall?.(material);
      installed.delete(extension);
    }
    for (const extension of active) {
      if (installed.has(extension)) continue;
      extension.install?.(material);
      installed.add(extension);
    }
    if (active.length > 0) {
      const ids = active.map(({ id }) => id).join('|');
      material.onBeforeCompile = (shader: Shader, renderer: WebGLRenderer) => {
        compileHook.call(material, shader, renderer);
        for (const extension of active) extension.compile(shader, material);
      };
      material.customProgramCacheKey = () => `${cacheKey.call(material)}|${hookNumber(compileHook)}|${ids}`;
    } else {
      restore(material, 'onBeforeCompile', compileHook, own.hook);
      restore(material, 'customProgramCacheKey', cacheKey, own.key);
    }
    material.needsUpdate = true;
  }
}

function restore<Key extends 'onBeforeCompile' | 'customProgramCacheKey'>(
  material: Material,
  key: Key,
  value: Material[Key],
  own: boolean,
): void {
  if (own) material[key] = value;
  else Reflect.deleteProperty(material, key);
}
