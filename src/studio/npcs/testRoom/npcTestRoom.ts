// Tries the selected NPC in a real game world: the weapon test room, with the NPC in the dummy's place.
import { ArrowLeft, Play } from 'lucide';
import { characterLibrary } from '#client/models/characters/library/characterLibrary.ts';
import { CHARACTER_MODELS } from '#content/characters/characterModels.ts';
import { type NpcPackage, npcPackage } from '#content/projects/npcs/exportNpcs.ts';
import { assert } from '#core/checks.ts';
import type { Disposal } from '#core/disposal.ts';
import { spawnRegistry } from '#game/sandbox/catalog/spawnRegistry.ts';
import { SkeletonUtils } from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Action, ActionTable } from '#studio/shared/page/studioPage.ts';
import type { StudioWorld } from '#studio/shared/runtime/studioWorld.ts';
import type { TestSession } from '#studio/shared/testRoom/testSession.ts';
import {
  registerWeaponTestMode,
  WEAPON_TEST_MODE,
  WEAPON_TEST_SPAWN,
  weaponTestMode,
  weaponTestRoomDocument,
} from '#studio/shared/testRoom/weaponTestMode.ts';
import type { NpcWorkshop } from '../npcWorkshop.ts';

const MODEL_ISSUES = 'Resolve the model issues before testing.';
const PISTOL_RESERVE_ROUNDS = 120;
const LETHAL_DAMAGE = 100_000;

export class NpcTestRoom {
  readonly session: TestSession;
  npc: Character | undefined;
  readonly #workshop: NpcWorkshop;
  #role = '';
  /** What the test tools last showed. */
  #readout = '';

  constructor(workshop: NpcWorkshop, session: TestSession) {
    this.#workshop = workshop;
    this.session = session;
    registerWeaponTestMode();
  }

  get healthText(): string {
    const { npc } = this;
    return npc ? `${Math.max(0, Math.ceil(npc.health))} / ${npc.maxHealth} HP` : '';
  }

  async enter(): Promise<void> {
    const workshop = this.#workshop;
    assert(workshop.inspection?.ok, MODEL_ISSUES);
    const pack = previewPackage(workshop);
    const runtime = await this.session.start({
      document: weaponTestRoomDocument(),
      playtest: WEAPON_TEST_MODE,
      setUp: async ({ world }, owned) => {
        await characterLibrary.load();
        if (owned.disposed) return;
        this.#role = pack.provides.roles[0] ?? '';
        // The spawn catalogue outlives a world.
        owned.add(spawnRegistry.capture());
        owned.add(() => {
          this.npc = undefined;
        });
        registerCharacters(workshop, pack, owned);
        world.packages.register(pack);
        world.packages.install(pack.id);
        this.npc = weaponTestMode(world).dummy;
        this.spawnNpc(world);
        givePistol(world);
      },
    });
    if (runtime)
      workshop.page.note('Test movement, equipment, damage and death using the normal game runtime.');
  }

  /** Replaces the NPC with a fresh one that faces the player. */
  spawnNpc({ mode: { game } }: StudioWorld): void {
    if (this.npc && game.actors.has(this.npc)) game.actors.remove(this.npc);
    const at = { ...WEAPON_TEST_SPAWN, z: 0 };
    this.npc = game.npc.spawn({ role: this.#role, at, team: 'dummy', name: this.#workshop.current.label });
    game.actors.face(this.npc, Math.PI);
  }

  damageNpc({ mode: { game } }: StudioWorld, amount: number): void {
    if (this.npc && game.actors.has(this.npc)) game.vitals.damage(this.npc, amount);
  }

  /** Does nothing until the dead player may continue. */
  respawnPlayer(): void {
    const { session } = this;
    if (session.respawnState() !== 'ready' || !session.runtime) return;
    session.respawn();
    givePistol(session.runtime.world);
    session.hands.reset();
  }

  frame(dt: number): void {
    this.session.frame(dt);
    const readout = `${this.healthText} ${this.session.respawnState()}`;
    if (readout === this.#readout) return;
    this.#readout = readout;
    this.#workshop.page.redraw();
  }
}

/** The selected NPC alone, under an id that no installed package has. The project's own details need not be valid. */
const previewPackage = (workshop: NpcWorkshop): NpcPackage =>
  npcPackage(
    {
      ...workshop.project,
      id: `npc-preview-${Date.now().toString(36)}`,
      label: 'NPC workshop preview',
      version: '1.0.0',
      packageConfigured: true,
      npcs: [workshop.current],
    },
    { inspectModel: workshop.inspectModel, modelURL: () => '' },
  );

/** Makes the previewed model a character of the game until `owned` is disposed. The copy shares its geometry. */
function registerCharacters({ preview }: NpcWorkshop, { characters }: NpcPackage, owned: Disposal): void {
  const { model } = preview.slot;
  assert(model, MODEL_ISSUES);
  // The preview's pose must not become the copy's rest pose.
  preview.stop();
  for (const [id, definition] of Object.entries(characters)) {
    characterLibrary.register(definition, {
      scene: SkeletonUtils.clone(model.scene),
      animations: preview.clips,
    });
    CHARACTER_MODELS[id] = definition;
    owned.add(() => {
      characterLibrary.models.delete(id);
      delete CHARACTER_MODELS[id];
    });
  }
}

function givePistol({ player, mode }: StudioWorld): void {
  if (player?.alive) mode.game.equipment.give(player, 'glock', { reserve: PISTOL_RESERVE_ROUNDS });
}

export function testActions(workshop: NpcWorkshop, testRoom: NpcTestRoom): ActionTable {
  const { session } = testRoom;
  const inRoom = (label: string, run: (world: StudioWorld) => void): Action => ({
    label,
    why: () => !session.running && 'Enter the test room first',
    run: () => session.runtime && run(session.runtime.world),
  });
  return {
    test: {
      label: 'Enter test room',
      icon: Play,
      why: () => (session.running ? 'The test room is running' : !workshop.inspection?.ok && MODEL_ISSUES),
      run: () => testRoom.enter(),
    },
    stop: {
      ...inRoom('Return to editing', () => {
        session.stop();
        workshop.page.note('Returned to editing.');
      }),
      icon: ArrowLeft,
    },
    'reset-test': inRoom('Reset NPC', (world) => testRoom.spawnNpc(world)),
    'damage-test': inRoom('Damage 25', (world) => testRoom.damageNpc(world, 25)),
    'kill-test': inRoom('Test death', (world) => testRoom.damageNpc(world, LETHAL_DAMAGE)),
    'respawn-player': {
      label: 'Respawn player',
      why: () => session.respawnState() !== 'ready' && 'The player cannot respawn yet',
      run: () => testRoom.respawnPlayer(),
    },
  };
}
