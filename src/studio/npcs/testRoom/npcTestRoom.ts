// Tries the selected NPC in a real game world: the weapon test room, with the NPC in the dummy's place.
import { characterLibrary } from '#client/models/characters/library/characterLibrary.ts';
import { CHARACTER_MODELS } from '#content/characters/characterModels.ts';
import { type NpcPackage, npcPackage } from '#content/projects/npcs/exportNpcs.ts';
import { assert } from '#core/checks.ts';
import type { Disposal } from '#core/disposal.ts';
import { spawnRegistry } from '#game/sandbox/catalog/spawnRegistry.ts';
import { SkeletonUtils } from '#scene/three.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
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

export const MODEL_ISSUES = 'Resolve the model issues before testing.';
const PISTOL_RESERVE_ROUNDS = 120;

export class NpcTestRoom {
  readonly session: TestSession;
  npc: Character | undefined;
  readonly #workshop: NpcWorkshop;
  #role = '';
  /** What the tool bar last showed. */
  #shown = '';

  constructor(workshop: NpcWorkshop, session: TestSession) {
    this.#workshop = workshop;
    this.session = session;
    registerWeaponTestMode();
  }

  /** Such as "75 / 100 HP". */
  get readout(): string {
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

  leave(): void {
    this.session.stop();
    this.#workshop.page.note('Returned to editing.');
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
    // Whoever dies falls, though the mouse that pressed "Test death" is free.
    this.session.frame(dt, this.npc?.alive === false ? 'walk' : undefined);
    const shown = `${this.readout} ${this.session.respawnState()}`;
    if (shown === this.#shown) return;
    this.#shown = shown;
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
    { ...workshop.readOptions, modelURL: () => '' },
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
