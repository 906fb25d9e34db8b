import { INVENTORY } from '#content/stock/inventory.ts';
import { ITEMS } from '#content/stock/items.ts';
import { isRecord } from '#core/plainData.ts';
import { callMode } from '../../callMode.ts';
import type { CharacterState } from '../../characters/characterState.ts';
import { type HealingWorld, heal } from './heal.ts';

/** An ability's memory for one holder. */
interface AbilityState {
  /** Seconds until it next acts. */
  t?: number;
}

/** A role's settings for an ability: `radius` in metres, `rate` in health per second, `every` in seconds. */
type AbilitySettings = Readonly<Partial<Record<'radius' | 'rate' | 'every' | 'magazines', number>>>;

type Ability = (
  holder: CharacterState,
  settings: AbilitySettings,
  world: HealingWorld,
  dt: number,
  state: AbilityState,
) => void;

/** How long the HUD shows a resupply. */
const RESUPPLIED_SECONDS = 1.5;

const healTeammates: Ability = (holder, { radius = 0, rate = 0 }, world, dt) => {
  for (const teammate of world.teamNear(holder, radius)) {
    if (teammate !== holder) heal(world, holder, teammate, rate * dt);
  }
};

const resupplyTeammates: Ability = (holder, { radius = 0, every = 0, magazines = 0 }, world, dt, state) => {
  // A random start keeps holders from all acting in the same step.
  state.t = (state.t ?? world.random() * every) - dt;
  if (state.t > 0) return;
  state.t = every;
  for (const teammate of world.teamNear(holder, radius)) {
    if (!giveMagazines(teammate, magazines) || teammate === holder) continue;
    teammate.resuppliedT = RESUPPLIED_SECONDS;
    callMode(world, 'onResupply', holder, teammate);
  }
};

/** Adds ammunition for each slotted gun, where all of it fits. Returns whether any was added. */
function giveMagazines({ inv }: CharacterState, magazines: number): boolean {
  let received = false;
  for (const slot of INVENTORY.weapons) {
    const def = inv.weapons[slot]?.def;
    if (def?.kind !== 'gun') continue;
    const count = Math.round(def.magazine * magazines);
    if (!(count > 0) || !ITEMS[def.ammo] || !inv.canAdd(def.ammo, count)) continue;
    inv.addNew(def.ammo, { count });
    received = true;
  }
  return received;
}

/** The abilities that the engine runs. Modes give meaning to any other names. */
const ABILITIES: ReadonlyMap<string, Ability> = new Map([
  ['heal', healTeammates],
  ['resupply', resupplyTeammates],
]);

/** Runs the passive abilities of living characters' roles. */
export class Abilities {
  readonly #world: HealingWorld;
  readonly #states = new WeakMap<CharacterState, Map<string, AbilityState>>();

  constructor(world: HealingWorld) {
    this.#world = world;
  }

  update(dt: number): void {
    const { characters } = this.#world;
    for (const character of characters) {
      character.healedT = Math.max(0, character.healedT - dt);
      character.resuppliedT = Math.max(0, character.resuppliedT - dt);
    }
    for (const holder of characters) {
      const abilities = holder.alive ? holder.roleDef?.abilities : undefined;
      for (const name in abilities) {
        const settings = abilities[name];
        if (isRecord(settings))
          ABILITIES.get(name)?.(holder, settings, this.#world, dt, this.#stateOf(holder, name));
      }
    }
  }

  #stateOf(holder: CharacterState, name: string): AbilityState {
    const states = this.#states.get(holder) ?? new Map<string, AbilityState>();
    const state = states.get(name) ?? {};
    this.#states.set(holder, states.set(name, state));
    return state;
  }
}
