import {
  CHARACTER_MODELS,
  type CharacterDefinition,
  STOCK_CLIPS,
  usesBundledCharacterBounds,
} from '#content/characters/characterModels.ts';
import { reportContentIssue } from '#content/packages/installedPackages.ts';
import { packageOfCharacter } from '#content/packages/packCharacters.ts';
import { detailedReason } from '#core/packageLocation.ts';
import { DEPLOY, readModelPack } from '#scene/modelFiles/deploy.ts';
import { loadLinkedModel, type ModelProblems } from '#scene/modelFiles/outsideModel.ts';
import type { AnimationClip, Object3D } from '#scene/three.ts';
import {
  type CharacterInstance,
  type CharacterTemplate,
  copyTemplate,
  fixSkinBounds,
} from './characterTemplate.ts';
import { validateCharacter } from './validateCharacter.ts';

/** A model as the glTF loader returns it. */
export interface CharacterAsset {
  readonly scene: Object3D;
  readonly animations: readonly AnimationClip[];
}

const PROBLEMS: ModelProblems = {
  unavailable: 'The file is unavailable',
  noStream: 'The file has no readable content',
  tooLarge: 'The file exceeds 40 MiB',
};

/** The nodes that a skeleton needs to borrow the stock clips. */
const BORROWING_NODES = ['Body', 'Hips', 'Torso', 'Head', 'PalmL', 'PalmR', 'LowerLegL_end', 'LowerLegR_end'];

const borrowsClips = ({ animationSource }: CharacterDefinition): boolean => animationSource === 'engine';

export class CharacterLibrary {
  readonly models = new Map<string, CharacterTemplate>();
  /** Shared by every caller of `load`. */
  loading: Promise<void> | undefined;

  /** Loads every character of `CHARACTER_MODELS`, once. It never fails: a bad file costs only its character. */
  load(onProgress?: (text: string) => void): Promise<void> {
    this.loading ??= this.#loadAll(onProgress);
    return this.loading;
  }

  /** Stores a character, replacing any of the same id. Throws if it can't be animated. */
  register(definition: CharacterDefinition, asset: CharacterAsset): void {
    const { scene } = asset;
    const borrows = borrowsClips(definition);
    const clips = borrows ? this.#withStockClips(asset) : asset.animations;
    const def = borrows
      ? { ...definition, animations: { ...STOCK_CLIPS, ...definition.animations } }
      : definition;
    validateCharacter(def, scene, clips);
    if (usesBundledCharacterBounds(def)) fixSkinBounds(scene, def.scale ?? 1);
    this.models.set(def.id, { def, scene, clips });
  }

  has(id: string): boolean {
    return this.models.has(id);
  }

  instantiate(id: string): CharacterInstance | undefined {
    const template = this.models.get(id);
    return template && copyTemplate(template);
  }

  async #loadAll(onProgress?: (text: string) => void): Promise<void> {
    onProgress?.('Loading animated characters...');
    // Characters registered from memory have no file.
    const definitions = Object.values<CharacterDefinition | undefined>(CHARACTER_MODELS).flatMap((def) =>
      def?.url ? [def] : [],
    );
    const packed = await readModelPack(DEPLOY.characterPack);
    const load = async (def: CharacterDefinition): Promise<void> => {
      try {
        this.register(def, await loadLinkedModel(def.url, PROBLEMS, packed(def.url)));
      } catch (cause) {
        const owner = packageOfCharacter(def);
        const problem = `Animated character ${def.id} unavailable; using procedural fallback.`;
        const reason = `${def.url} (${owner ?? 'built-in'}): ${detailedReason(cause)}`;
        if (owner) reportContentIssue(`${problem} ${reason}`);
        else console.warn(problem, new Error(reason, { cause }));
      }
    };
    await Promise.all(definitions.filter((def) => !borrowsClips(def)).map(load));
    await Promise.all(definitions.filter(borrowsClips).map(load));
  }

  #withStockClips({ scene, animations }: CharacterAsset): AnimationClip[] {
    const stock = this.models.get('casual');
    if (!stock) throw new Error('Load the default characters before using their animations');
    const missing = BORROWING_NODES.find((name) => !scene.getObjectByName(name));
    if (missing) throw new Error(`This skeleton cannot use engine default animations: missing ${missing}`);
    const own = new Set(animations.map(({ name }) => name));
    return [...animations, ...stock.clips.filter(({ name }) => !own.has(name))];
  }
}

/** The window's one library. Its templates live as long as the window. */
export const characterLibrary = new CharacterLibrary();
