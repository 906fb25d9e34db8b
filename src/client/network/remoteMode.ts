import { modeSettings, sessionFields } from '#content/definitions/session/sessionSettings.ts';
import type { GameMode } from '#game/modes/gameMode.ts';
import type { PackageApi } from '#game/packages/packageApi.ts';
import type { SpawnMenu } from '#game/presentation/presentation.ts';
import type { Status } from '#game/world/rounds/playerRequests.ts';
import { encode } from '#session/protocol/codec.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { Hud } from './checkMessages.ts';
import type { ReplicaWorld } from './replicas/replicaKind.ts';

interface ModeSession {
  readonly hud: Hud | undefined;
  status(): Status;
  tag(character: Character): string | null | undefined;
}

/** Undoes the wire's rounding of chosen numbers, since a "select" takes only its own options. */
const exactSettings = (mode: typeof GameMode, settings: Readonly<Record<string, unknown>>) => ({
  ...settings,
  ...Object.fromEntries(
    sessionFields(mode).flatMap(({ id, options = [] }) => {
      const chosen = options.find(({ value }) => encode(value) === encode(settings[id]));
      return chosen ? [[id, chosen.value]] : [];
    }),
  ),
});

/** The world's mode while it shows a server's round. It holds no rules: it answers the HUD, the camera and the menus. */
export class RemoteMode {
  readonly world: ReplicaWorld;
  readonly session: ModeSession;
  /** The class of the server's mode. */
  readonly definition: typeof GameMode;
  readonly settings: Record<string, unknown>;
  readonly manualDeployment: boolean;
  readonly spawnMenu: SpawnMenu | undefined;
  readonly regenAbove = 0;
  readonly remote = true;

  constructor(
    world: ReplicaWorld,
    session: ModeSession,
    definition: typeof GameMode,
    settings: Readonly<Record<string, unknown>>,
  ) {
    this.world = world;
    this.session = session;
    this.definition = definition;
    this.settings = modeSettings(definition, exactSettings(definition, settings));
    this.manualDeployment = definition.manualDeployment ?? false;
    this.spawnMenu = definition.spawnMenu ? world.presentation.spawnMenu(this) : undefined;
  }

  get api(): PackageApi {
    return this.world.packages.modeApi(this.world.modeId) as PackageApi;
  }

  status(): Status {
    return this.session.status();
  }

  tag(character: Character): string | null | undefined {
    return this.session.tag(character);
  }

  inputLocked(): boolean {
    return this.session.hud?.locked === true;
  }

  onDismissUI(): void {
    this.world.command('mode.dismissUI');
  }

  areEnemies(observer: Character, other: Character): boolean {
    return this.world.factions.isTarget(observer, other);
  }

  // The rest of a mode's interface, which the interfaces of packages may call on any mode.
  playerInput(): boolean {
    return false;
  }

  interaction(): undefined {}
  system(): undefined {}
  findTarget(): undefined {}
  onCashTaken(): void {}
  onHeal(): void {}
  onResupply(): void {}
  onShot(): void {}
  onHurt(): void {}
  onDeath(): void {}
  onExplosion(): void {}
  onVehicleDestroyed(): void {}

  dispose(): void {
    this.spawnMenu?.dispose();
  }
}
