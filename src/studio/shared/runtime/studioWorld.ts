import type { PlayerView } from '#client/camera/playerView.ts';
import type { BrowserPresentation } from '#client/presentation/browserPresentation.ts';
import type { Stage } from '#client/rendering/stage.ts';
import type { ClientPreferences } from '#client/settings/clientPreferences.ts';
import type { Vector3Tuple } from '#core/vector.ts';
import type { GameMode } from '#game/modes/gameMode.ts';
import type { PackageManager } from '#game/packages/packageManager.ts';
import type { SessionEvents } from '#game/world/rounds/session.ts';
import type { World } from '#game/world/world.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { StudioRuntime as EditableRuntime } from '#simulation/editing/studioRuntime.ts';

/** A rendered world with a running round. */
export type StudioWorld = World & {
  readonly stage: Stage;
  readonly presentation: BrowserPresentation;
  readonly packages: PackageManager;
  readonly preferences: ClientPreferences;
  readonly view: PlayerView;
  readonly mode: GameMode;
  readonly modeClass: typeof GameMode;
  readonly remote: undefined;
};

export type ScreenRequest = SessionEvents['screen'];

export interface StudioRuntime extends EditableRuntime {
  readonly world: StudioWorld;
  /** The id of the mode under test; undefined while authoring. */
  readonly playtest: string | undefined;
  /** The screens that the mode asked for during its set-up, before a page could listen. */
  readonly screenRequests: readonly ScreenRequest[];
  /** What failed in the code of packages, also while the world was made. */
  readonly problems: readonly string[];
}

/** Where a character stands and looks. */
export interface Pose {
  readonly position: Vector3Tuple;
  readonly yaw: number;
  readonly pitch: number;
}

export const poseOf = ({ pos, yaw, pitch }: Character): Pose => ({
  position: [pos.x, pos.y, pos.z],
  yaw,
  pitch,
});

/** Teleports a character to the exact position, at rest. If it walks, it falls from there. */
export function setPose(character: Character, { position, yaw, pitch }: Pose): void {
  const [x, y, z] = position;
  character.placeOnGround({ x, y, z });
  if (character.pos.y !== y) character.setState('air');
  character.pos.y = y;
  character.vel.set(0, 0, 0);
  character.moveVel.set(0, 0, 0);
  character.yaw = yaw;
  character.pitch = pitch;
}
