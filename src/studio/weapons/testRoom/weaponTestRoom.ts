import { input } from '#client/input/deviceInput.ts';
import type { WeaponPackData } from '#content/projects/weapons/exportWeapons.ts';
import { ITEMS } from '#content/stock/items.ts';
import { ownValue } from '#core/plainData.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { StudioWorld } from '#studio/shared/runtime/studioWorld.ts';
import type { TestSession } from '#studio/shared/testRoom/testSession.ts';
import {
  DEFAULT_DUMMY_DISTANCE,
  registerWeaponTestMode,
  WEAPON_TEST_MODE,
  weaponTestMode,
  weaponTestRoomDocument,
} from '#studio/shared/testRoom/weaponTestMode.ts';
import { setPreviewView } from '../editing/heldViews.ts';
import type { WeaponWorkshop } from '../weaponWorkshop.ts';
import { installPreviewPack, previewProject } from './previewPack.ts';
import { ShotLines } from './shotLines.ts';
import { weaponTestStatus, weaponTestStatusText } from './testStatus.ts';
import { equipTestWeapon, keepAimingWhile } from './testWeapon.ts';

/** One visit of the test room. */
interface Visit {
  readonly world: StudioWorld;
  readonly pack: WeaponPackData;
  readonly itemId: string;
  readonly lines: ShotLines;
  /** The character that was given the weapon. */
  armed?: Character;
  linesAtMs: number;
}

const LINE_INTERVAL_MS = 100;

/** Lets the author play with the selected weapon in the test room. The project never changes meanwhile. */
export class WeaponTestRoom {
  readonly session: TestSession;
  /** The switches of the test tool bar. */
  keepAiming = false;
  noSpread = true;
  dummyDistance: number = DEFAULT_DUMMY_DISTANCE;
  /** The texts of the tool bar and the view label. */
  readout = '';
  label = '';
  readonly #workshop: WeaponWorkshop;
  #visit: Visit | undefined;

  constructor(workshop: WeaponWorkshop, session: TestSession) {
    this.#workshop = workshop;
    this.session = session;
  }

  /** Undefined until the room is ready. */
  get world(): StudioWorld | undefined {
    return this.session.runtime?.world;
  }

  async enter(): Promise<void> {
    const workshop = this.#workshop;
    const project = previewProject(workshop);
    const itemId = `${project.id}.${workshop.current.id}`;
    workshop.page.note('Preparing weapon test room...');
    registerWeaponTestMode();
    const runtime = await this.session.start({
      document: weaponTestRoomDocument(),
      playtest: WEAPON_TEST_MODE,
      setUp: async ({ world }, owned) => {
        const pack = await installPreviewPack(world, project, workshop, owned);
        if (owned.disposed) return;
        const visit = { world, pack, itemId, lines: owned.own(new ShotLines()), linesAtMs: 0 };
        this.#visit = visit;
        owned.add(() => {
          this.#visit = undefined;
        });
        world.scene.add(visit.lines.root);
        this.#arm(visit);
        weaponTestMode(world).resetDummy(this.dummyDistance);
        reportHits(world, workshop);
      },
    });
    if (!runtime) return;
    this.#updateTexts(runtime.world);
    workshop.page.note(
      'Test room ready. Click the room to play. Your weapon project is unchanged while testing.',
    );
  }

  leave(): void {
    const wasRunning = this.session.running;
    this.session.stop();
    setPreviewView(this.#workshop, this.#workshop.view);
    if (wasRunning) this.#workshop.page.note('Returned to editing. Nothing in the weapon project changed.');
  }

  /** The world also runs while the mouse is released. */
  frame(dt: number): void {
    const visit = this.#visit;
    if (!visit) return;
    const { world, pack } = visit;
    // There is no death screen.
    this.session.respawn();
    if (world.player !== visit.armed) this.#arm(visit);
    applySpread(world.player, pack, this.noSpread);
    updateLines(visit);
    this.session.frame(dt, 'walk');
    this.#updateTexts(world);
  }

  #arm(visit: Visit): void {
    const { world } = visit;
    visit.armed = world.player;
    equipTestWeapon(world, visit.itemId);
    keepAimingWhile(world, () => this.keepAiming);
    applySpread(world.player, visit.pack, this.noSpread);
  }

  #updateTexts(world: StudioWorld): void {
    const readout = weaponTestStatusText(weaponTestStatus(world));
    const label = viewLabel();
    if (readout === this.readout && label === this.label) return;
    this.readout = readout;
    this.label = label;
    this.#workshop.page.redraw();
  }
}

function viewLabel(): string {
  if (input.locked) return 'Test room · Esc releases the mouse';
  return input.lockless
    ? 'Test room · Move mouse to look · Esc returns to editor'
    : 'Test room · Click to play · Esc returns to editor';
}

/** A held item's definition is the item table's row, so the next shot uses what is written there. */
function applySpread(player: Character | undefined, { items }: WeaponPackData, noSpread: boolean): void {
  const id = player?.item.id ?? '';
  const [authored, row] = [ownValue(items, id), ITEMS[id]];
  if (authored?.kind !== 'gun' || !row) return;
  Object.assign(row, { spread: noSpread ? 0 : authored.spread, recoil: noSpread ? 0 : authored.recoil });
}

function updateLines(visit: Visit): void {
  const now = performance.now();
  if (now - visit.linesAtMs <= LINE_INTERVAL_MS) return;
  visit.linesAtMs = now;
  const { player, mode } = visit.world;
  visit.lines.show(
    player?.alive && player.item.def.kind === 'gun' ? mode.game.combat.previewWeapon(player) : [],
  );
}

function reportHits(world: StudioWorld, { page }: WeaponWorkshop): void {
  const mode = weaponTestMode(world);
  mode.listen('hurt', ({ character, zone, amount }) => {
    if (character !== mode.dummy) return;
    const health = Math.max(0, Math.round(character.health));
    page.note(`${zone ?? 'Body'} hit: ${Math.round(amount)} damage, ${health} health remaining`);
  });
}
