// Runs a logic project as a game mode or as an addon. An exported package hands its project to one of the two factories.
import type { SessionField } from '#content/definitions/session/sessionField.ts';
import { type LogicProject, logicProjectOutline, savedAt } from '#content/projects/logic/logicProject.ts';
import { assert } from '#core/checks.ts';
import { launchSettings } from '#game/logic/compiler/compileProject.ts';
import { buildLogicProject } from '#game/logic/compiler/readProject.ts';
import type { LogicRuntime } from '#game/logic/runtime/createLogicRuntime.ts';
import { GameMode } from '#game/modes/gameMode.ts';
import type { Listen } from '#game/packages/api/events.ts';
import type { PackageApi } from '#game/packages/packageApi.ts';
import type { PackageManifest } from '#game/packages/packageManifest.ts';
import type { SystemContext } from '#game/packages/roundSystems.ts';
import { startLogic } from './logic/startLogic.ts';

export { startLogic };
export const LOGIC_SCRIPT_API_VERSION = 6;

function prepare(input: unknown, kind: LogicProject['kind']) {
  const { id, name, requires, hudCount } = logicProjectOutline(input);
  const other = kind === 'mode' ? 'addon' : 'mode';
  assert(
    savedAt(input, 'kind') !== other,
    kind === 'mode' ? 'This logic project is an addon.' : 'This logic project is a game mode.',
  );
  let built: ReturnType<typeof buildLogicProject> | undefined;
  const ready = () => {
    built ??= buildLogicProject(input);
    return built;
  };
  // Other packages' blocks exist only once those are installed.
  if (requires.length === 0) ready();
  const huds = Array.from(
    { length: hudCount },
    (_, index) => `${kind === 'mode' ? 'mode.' : ''}${id}.hud-${index + 1}`,
  );
  return {
    id,
    name,
    requires,
    huds,
    /** A server reads them before it installs other packages. */
    sessionFields: (): readonly SessionField[] =>
      built?.program.settings ?? launchSettings(input as LogicProject),
    install(api: PackageApi): void {
      for (const [index, { layout }] of ready().program.huds.entries())
        api.ui.hud.define(huds[index] ?? '', layout);
    },
    start: (api: PackageApi, listen: Listen, settings?: unknown): LogicRuntime =>
      startLogic(ready().project, ready().program, api, listen, huds, settings),
  };
}

export function createLogicMode(input: unknown): typeof GameMode {
  const { name, huds, sessionFields, install, start } = prepare(input, 'mode');
  class LogicMode extends GameMode {
    static override readonly label = name;
    static override readonly multiplayer = true;
    static override readonly provides = { huds };
    static override install = install;
    logic: LogicRuntime | undefined;

    override setup(): void {
      this.logic = start(this.api, this.listen.bind(this) as Listen, this.settings.logic);
    }
  }
  return Object.defineProperty(LogicMode, 'sessionFields', { get: sessionFields });
}

export function createLogicAddon(input: unknown): PackageManifest {
  const { id, requires, huds, install, start } = prepare(input, 'addon');
  const system = `${id}.logic`;
  class LogicAddonSystem {
    readonly context: SystemContext<PackageApi>;
    logic: LogicRuntime | undefined;

    constructor(context: SystemContext<PackageApi>) {
      this.context = context;
    }

    start(): void {
      this.logic = start(this.context.api, this.context.on);
    }
  }
  return {
    id,
    version: '1.0.0',
    ...(requires.length > 0 && { requires }),
    provides: { systems: [system], huds },
    install(api) {
      install(api);
      api.systems.define(system, { System: LogicAddonSystem, autoStart: true });
    },
  };
}
