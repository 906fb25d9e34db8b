import type { V, Vector3Like } from '#core/vector.ts';
import { callMode } from '../../callMode.ts';
import type { Character } from '../../characterEntity/character.ts';
import type { Stealth } from '../../combat/stealth/stealth.ts';
import type { DoorSystem } from '../../doors/doorSystem.ts';
import type { Pickups } from '../../inventory/pickups/pickups.ts';
import type { BuiltMap } from '../../map/builtMap.ts';
import type { NavGrid } from '../../navigation/navGrid.ts';
import type { Navigation, PathService } from '../../navigation/pathService.ts';
import type { Vehicle } from '../../vehicles/base/vehicle.ts';
import type { Boat } from '../../vehicles/boat/boat.ts';
import type { ActionWorld } from '../actions/actionController.ts';

/** The members of a mode that steer NPCs. */
export interface AiHooks {
  /** Whether squads without an enemy patrol from goal to goal. */
  readonly patrols: boolean;
  pickGoal(character: Character): Vector3Like | undefined;
  /** Replaces the factions' rule. */
  areEnemies(observer: Character, other: Character): boolean;
}

export interface NpcWorld extends ActionWorld {
  readonly mode?: Partial<AiHooks> | undefined;
  readonly tick: number;
  readonly random: () => number;
  readonly map: BuiltMap;
  readonly characters: readonly Character[];
  readonly vehicles: readonly Vehicle[];
  readonly boats: readonly Boat[];
  readonly pickups: Pickups;
  readonly stealth: Pick<Stealth, 'settings' | 'observe'>;
  readonly factions: { isTarget(observer: Character, other: Character): boolean };
  readonly doors: Pick<DoorSystem, 'revision' | 'preparePassage' | 'doorwayBlockedBy'>;
  readonly tankNav: NavGrid;
  readonly tankPaths: PathService;
  navigationFor(character: Character): Navigation;
  findTarget(character: Character): Character | null | undefined;
  landingHeight(x: number, z: number, fromY: number): number;
  hitscan(
    origin: V,
    direction: V,
    range: number,
    shooter: Character,
  ): { readonly character?: Character | undefined; readonly vehicle?: Vehicle | undefined };
  rayStatic(origin: V, direction: V, range: number): object | undefined;
}

/** A uniform draw from the world's generator. */
export const between = ({ random }: Pick<NpcWorld, 'random'>, low: number, high: number): number =>
  low + random() * (high - low);

/** The mode's next goal for a squad or a vehicle. */
export const pickGoal = (world: NpcWorld, character: Character): Vector3Like | undefined =>
  callMode(world, 'pickGoal', character) ?? undefined;
