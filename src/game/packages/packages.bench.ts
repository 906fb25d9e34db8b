// Installs fifty addons, each with some of every kind of content, into a new world. The baseline adds the same
// definitions directly to the registries, without ownership or rollback. Every run uses new ids, so that no row exists
// yet.
import { PACKAGE_ROWS } from '#content/stock/packageRows.ts';
import { compare, report, summary, time } from '#testing/bench/measure.ts';
import { SmallWorld } from '../world/testing/smallWorld.ts';
import type { PackageApi } from './packageApi.ts';
import { PackageManager } from './packageManager.ts';

const ADDONS = 50;
const LIMIT_MS = 150;
const ONCE = { runs: 1, warmUp: 0 };

const numbers = [1, 2, 3, 4, 5];
const names = (id: string): string[] => numbers.map((n) => `${id}.${n}`);
const COIN = { kind: 'misc', name: 'Coin', size: [1, 1] } as const;
const BALL = { radius: 0.2, mass: 1, color: 0 };
const BOX = { label: 'Box', size: [1, 1, 1], color: 0, physics: { mode: 'dynamic', mass: 1 } } as const;
const HUD = { children: [{ id: 'hello', kind: 'text' }] } as const;
const SCORE = { fields: { points: { read: () => 1, visibility: 'public' as const } } };
const roleOf = (id: string) => ({ label: id, behaviors: [id], loadout: [id], profile: { courage: 1 } });

const addon = (id: string) => ({
  id,
  version: '1.0.0',
  provides: Object.fromEntries(
    ['items', 'props', 'objects', 'behaviors', 'roles', 'consoleCommands', 'state', 'huds', 'bodies'].map(
      (kind) => [kind, names(id)],
    ),
  ),
  install(api: PackageApi) {
    for (const name of names(id)) {
      api.content.items.add(name, COIN);
      api.content.props.add(name, BALL);
      api.objects.define(name, BOX);
      api.bodies.define(name, {});
      api.npc.behaviors.define({ id: name, run: () => true });
      api.npc.roles.define(name, roleOf(name));
      api.console.define(name, { run: () => 'Hello' });
      api.state.define(name, SCORE);
      api.ui.hud.define(name, HUD);
    }
  },
});

function fill(packages: PackageManager, id: string): void {
  const { world, bodies, behaviors, roles, console, huds } = packages;
  for (const name of names(id)) {
    PACKAGE_ROWS.items.add(id, name, COIN);
    PACKAGE_ROWS.props.add(id, name, BALL);
    world.objectDefinitions.define(id, name, BOX);
    bodies.define(name, {});
    behaviors.set(name, { id: name, score: () => 1, run: () => true });
    roles.add(id, name, roleOf(name));
    console.define(name, { run: () => 'Hello' }, id);
    world.replication.define(name, SCORE);
    huds.define(name, HUD);
  }
}

let made = 0;
const ids = (): string[] => Array.from({ length: ADDONS }, () => `pack-${made++}`);
const emptyWorlds = Array.from({ length: 40 }, () => new PackageManager(new SmallWorld()));
const next = (): PackageManager => emptyWorlds.pop() ?? new PackageManager(new SmallWorld());

function install(): void {
  const packages = next();
  packages.installAll(ids().map(addon));
  if (packages.issues.length > 0 || packages.apis.size !== ADDONS) throw new Error(packages.issues[0]);
}

function fillAll(): void {
  const packages = next();
  for (const id of ids()) fill(packages, id);
  packages.roles.validateAll();
}

// Interleaved, so that JIT warm-up and machine load affect both equally.
const installing: number[] = [];
const filling: number[] = [];
for (let turn = 0; turn < 15; turn++) {
  const [installed, filled] = [time(install, ONCE), time(fillAll, ONCE)];
  if (turn < 3) continue;
  installing.push(installed.median);
  filling.push(filled.median);
}
compare('50 addons, 45 definitions each', summary(installing), 'the bare registries', summary(filling));
report('  of all that may take', summary(installing).median, 'ms', LIMIT_MS);
