import { BodyRegistry } from '#content/definitions/bodyRegistry.ts';
import type { CatalogRecord } from '#content/packages/catalogRecord.ts';
import { reportPackageFailure } from '#content/packages/installedPackages.ts';
import { reportMisspelling } from '#content/packages/reportMistake.ts';
import { type CleanUp, runAll } from '#core/disposal.ts';
import type { Guard } from '#core/guard.ts';
import { isRecord, ownValue } from '#core/plainData.ts';
import { reasonOf } from '#core/reasonOf.ts';
import { captureGrowth, type Restorable } from '#core/restorable.ts';
import { chatForWorld } from '#game/world/chat/chatForWorld.ts';
import type { RoundOptions } from '#game/world/rounds/runningMode.ts';
import { registerCoreCommands } from '#session/console/commands/coreCommands.ts';
import { ConsoleRegistry } from '#session/console/consoleRegistry.ts';
import { ControlRegistry } from '#simulation/controls/controlRegistry.ts';
import { BEHAVIOR_FIELDS, type NpcBehavior, normalizeBehavior } from '#simulation/roles/behavior.ts';
import { type RolePackages, RoleRegistry } from '../roles/roleRegistry.ts';
import { spawnRegistry } from '../sandbox/catalog/spawnRegistry.ts';
import { HudDocuments } from '../ui/hudDocuments.ts';
import { UIRegistry } from '../ui/uiRegistry.ts';
import type { World } from '../world/world.ts';
import type { WorldPackages } from '../world/worldPackages.ts';
import type { ClaimKind } from './claimKind.ts';
import { createApi, type SystemHost } from './createApi.ts';
import { dependencyOrder, requirementParts } from './dependencyOrder.ts';
import { entityRollback } from './entityRollback.ts';
import { installationTransaction } from './installation.ts';
import { type InstallableMode, installModes, type ModeHost, modeKey, modeManifest } from './installModes.ts';
import type { PackageApi } from './packageApi.ts';
import { type PackageManifest, validateManifest } from './packageManifest.ts';
import {
  checkSystem,
  type OwnedSystem,
  type PackageSystem,
  SYSTEM_FIELDS,
  type SystemDefinition,
  type SystemSelection,
} from './roundSystems.ts';
import { startSystems } from './startSystems.ts';

/**
 * Installs addons and modes into a world. Each installation is atomic; a failure is recorded, and disables only that
 * package and its dependents.
 */
export class PackageManager implements SystemHost, ModeHost, RolePackages, WorldPackages, Restorable {
  readonly world: World;
  /** All installed modes, including those that aren't playable in this world. */
  readonly modes: RolePackages['modes'];
  readonly console = new ConsoleRegistry();
  /** Keyed by `modeKey`: "mode." plus the lowercase id. */
  readonly modeManifests = new Map<string, PackageManifest>();
  readonly installedModes = new Set<string>();
  /** In registration order. */
  readonly packages = new Map<string, PackageManifest>();
  /** The API object of each installed package or mode. */
  readonly apis = new Map<string, PackageApi>();
  /** The owner of each registered name, keyed by "kind:name". */
  readonly claims = new Map<string, string>();
  readonly systemDefs = new Map<string, OwnedSystem<PackageApi>>();
  readonly bodies = new BodyRegistry();
  readonly ui = new UIRegistry();
  readonly huds: HudDocuments;
  readonly controls = new ControlRegistry();
  readonly behaviors = new Map<string, NpcBehavior>();
  readonly roles: RoleRegistry;
  /** This round's systems, in start order. */
  running = new Map<string, PackageSystem>();
  /** Clean-ups to run when the round ends. */
  roundCleanup: CleanUp[] = [];
  /** The dependency order from the last `resolve`. */
  order: readonly string[] = [];
  /** One sentence for each problem. */
  readonly issues: string[] = [];
  /** Those of `issues` that `PACKAGE_ISSUES` lists in its own words. */
  readonly listedIssues = new Set<string>();
  /** Ids of the packages and modes that failed. */
  readonly failed = new Set<string>();
  installing: CleanUp[] | undefined;
  readonly registries: readonly Restorable[];

  constructor(world: World, modes: RolePackages['modes'] = {}) {
    this.world = world;
    this.modes = modes;
    this.huds = new HudDocuments(world.guard);
    this.roles = new RoleRegistry(this);
    registerCoreCommands(this.console);
    this.registries = [
      // First, so that entities are removed while their definitions are still registered.
      entityRollback(world),
      this,
      this.roles,
      this.bodies,
      this.ui,
      this.huds,
      this.controls,
      this.console,
      chatForWorld(world).registry,
      world.replication,
      world.objectDefinitions,
      world.objectModels,
      world.assemblyDefinitions,
      world.vehicleDefinitions,
      spawnRegistry,
    ];
  }

  get guard(): Guard {
    return this.world.guard;
  }

  capture(): CleanUp {
    const { modeManifests, installedModes, packages, apis, claims, systemDefs, behaviors, failed } = this;
    const shrink = captureGrowth(
      ...[modeManifests, packages, apis, claims, systemDefs, behaviors],
      ...[installedModes, failed],
    );
    const cleanUpsBefore = [...this.roundCleanup];
    const { length } = this.issues;
    return () => {
      shrink();
      this.roundCleanup = cleanUpsBefore;
      this.issues.length = length;
    };
  }

  /** Registers a package for installation; throws with all of its manifest's problems. */
  register(given: object): void {
    const problems = validateManifest(given);
    if (problems.length > 0) {
      throw new Error(`Package ${idOf(given) ?? '(no id)'}: ${problems.join('; ')}`);
    }
    const manifest = given as PackageManifest;
    // It could otherwise impersonate a mode and take over its claims.
    if (manifest.id.startsWith(modeKey(''))) {
      throw new Error(`Package ${manifest.id}: ids that begin with "mode." belong to modes`);
    }
    if (this.packages.has(manifest.id)) throw new Error(`Package ${manifest.id} is registered twice`);
    this.packages.set(manifest.id, manifest);
  }

  /** Installs every installable package, in dependency order. */
  installAll(manifests: readonly object[]): void {
    const failedBefore = new Set(this.failed);
    for (const manifest of manifests) {
      try {
        this.register(manifest);
      } catch (failure) {
        // A duplicate id is ambiguous, so neither package is installed.
        const id = idOf(manifest);
        if (id !== undefined) {
          this.failed.add(id);
          this.packages.delete(id);
        }
        this.recordFailure(manifest, failure);
      }
    }
    for (const id of this.resolve()) {
      const manifest = this.packages.get(id);
      if (!manifest || this.apis.has(id) || failedBefore.has(id)) continue;
      const needed = (manifest.requires ?? []).map((requirement) => requirementParts(requirement).id);
      try {
        if ([id, ...needed].some((one) => this.failed.has(one))) {
          throw new Error('A required package failed to install');
        }
        this.install(id);
      } catch (failure) {
        this.failed.add(id);
        this.recordFailure(manifest, failure);
      }
    }
  }

  /** Returns the registered packages in dependency order, and marks those with unmet requirements as failed. */
  resolve(): readonly string[] {
    const { packages, failed } = this;
    const refuse = (id: string, issue?: string): void => {
      failed.add(id);
      if (issue !== undefined) this.noteFailure(issue, packages.get(id)?.packageManifest, issue);
    };
    this.order = dependencyOrder({ packages, failed, refuse });
    return this.order;
  }

  /** Installs a registered package; throws on failure. */
  install(id: string): void {
    const fail = (failure: unknown): never => {
      throw new Error(`Package ${id} failed to install: ${reasonOf(failure)}`, { cause: failure });
    };
    const manifest = this.packages.get(id) ?? fail('it is not registered');
    if (this.apis.has(id)) fail('it is installed already');
    try {
      installationTransaction(this, () => {
        const api = this.ensureApi(id, manifest);
        return manifest.install?.(api);
      });
    } catch (failure) {
      // Also prevents its leftover async code from registering anything later.
      this.failed.add(id);
      fail(failure);
    }
  }

  /** Installs each mode as a package of its own. */
  installModes(modes: Readonly<Record<string, InstallableMode | undefined>>): void {
    installModes(this, modes);
  }

  /** Records a package's failure, and disables it and its dependents. */
  recordFailure(manifest: object, failure: unknown): void {
    const { packageManifest } = (manifest ?? {}) as Partial<PackageManifest>;
    this.noteFailure(
      `Package ${idOf(manifest) ?? '(unknown)'}: ${reasonOf(failure)}`,
      packageManifest,
      failure,
    );
  }

  noteFailure(issue: string, record: CatalogRecord | undefined, reason: unknown): void {
    this.note(issue);
    if (!record) return;
    this.listedIssues.add(issue);
    reportPackageFailure(record, reason);
  }

  note(issue: string): void {
    if (!this.issues.includes(issue)) this.issues.push(issue);
  }

  requireUsable(packageId: string): void {
    if (this.failed.has(packageId)) throw new Error(`Package ${packageId} is unavailable`);
  }

  claim(packageId: string, kind: ClaimKind, name: string): void {
    this.requireUsable(packageId);
    const { provides = {} } = this.packages.get(packageId) ?? this.modeManifests.get(packageId) ?? {};
    const listed: unknown = ownValue(provides, kind);
    const thing = (): string => `${kind.replace(/s$/, '')} "${name}"`;
    if (!Array.isArray(listed) || !listed.includes(name)) {
      throw new Error(`Package ${packageId} registers ${thing()} but doesn't list it in provides.${kind}`);
    }
    const key = `${kind}:${name}`;
    const owner = this.claims.get(key) ?? packageId;
    if (owner !== packageId) {
      const advice = this.owns(packageId, kind, name)
        ? `${owner} has installed it for both: don't call super.install`
        : `in a copy of ${owner}, give it a name of its own`;
      throw new Error(`Packages ${owner} and ${packageId} both provide ${thing()}`, { cause: advice });
    }
    this.claims.set(key, packageId);
  }

  owns(packageId: string, kind: ClaimKind, name: string): boolean {
    const owner = this.claims.get(`${kind}:${name}`);
    for (let id: string | undefined = packageId; id !== undefined; id = this.modeManifests.get(id)?.base) {
      if (id === owner) return true;
    }
    return false;
  }

  providerOf(kind: ClaimKind, name: string): string | undefined {
    return [...this.packages.values()].find(({ provides }) => provides?.[kind]?.includes(name))?.id;
  }

  defineSystem(packageId: string, id: string, definition: SystemDefinition<PackageApi>): void {
    this.claim(packageId, 'systems', id);
    checkSystem(id, definition);
    reportMisspelling(`The system "${id}"`, definition, SYSTEM_FIELDS);
    this.systemDefs.set(id, { pkg: packageId, def: definition });
  }

  defineBehavior(packageId: string, behavior: unknown): NpcBehavior {
    const checked = normalizeBehavior(behavior);
    reportMisspelling(`The behavior "${checked.id}"`, behavior, BEHAVIOR_FIELDS);
    this.claim(packageId, 'behaviors', checked.id);
    this.behaviors.set(checked.id, checked);
    return checked;
  }

  behavior(id: string): NpcBehavior {
    const behavior = this.behaviors.get(id);
    if (!behavior) throw new Error(`No NPC behavior "${id}"`);
    return behavior;
  }

  /** Returns a mode's package API. */
  modeApi(modeId: string = this.world.modeId ?? 'custom'): PackageApi {
    const key = modeKey(modeId);
    const known = this.apis.get(key);
    if (known) return known;
    // A mode that was never installed, such as one under test.
    const manifest = modeManifest(modeId, (this.world.modeClass ?? {}) as InstallableMode);
    this.modeManifests.set(key, manifest);
    return this.ensureApi(key, manifest);
  }

  ensureApi(id: string, manifest: PackageManifest): PackageApi {
    const api = this.apis.get(id) ?? createApi(this, manifest);
    this.apis.set(id, api);
    return api;
  }

  /** Creates and starts the `autoStart` systems, and those that the mode and the host request. */
  startRound(mode: SystemSelection & object, options: RoundOptions = {}): void {
    this.guard.run('Stopping the package systems', () => this.stopRound(), undefined);
    startSystems(this, mode, options);
  }

  /** Stops the systems in reverse order and runs the round's clean-ups, then throws any failures. */
  stopRound(): void {
    const systems = [...this.running].reverse();
    const cleanUps = this.roundCleanup;
    this.running = new Map();
    this.roundCleanup = [];
    runAll(
      [
        ...systems.map(
          ([id, system]) =>
            () =>
              this.guard.watch(`The system ${id}`, system.stop?.()),
        ),
        ...cleanUps,
      ],
      'Package systems failed to stop',
    );
  }

  undoable(step: CleanUp): void {
    this.installing?.push(step);
  }

  untilRoundEnds(end: CleanUp): CleanUp {
    const step = (): void => {
      this.roundCleanup = this.roundCleanup.filter((other) => other !== step);
      end();
    };
    this.roundCleanup.push(step);
    this.undoable(step);
    return step;
  }

  update(dt: number): void {
    const { running } = this;
    for (const [id, system] of running) {
      // A system may have started another round.
      if (this.running !== running) return;
      try {
        const result: unknown = system.update?.(dt);
        if (result) this.guard.watch(`The system ${id}`, result);
      } catch (failure) {
        this.guard.report(`The system ${id}`, failure);
      }
    }
  }

  /** Returns a system running in this round. */
  system(id: string): PackageSystem | undefined {
    return this.running.get(id);
  }

  has(id: string): boolean {
    return this.running.has(id);
  }
}

/** Reads the id of an unvalidated manifest. */
const idOf = (manifest: unknown): string | undefined =>
  isRecord(manifest) && typeof manifest.id === 'string' ? manifest.id : undefined;
