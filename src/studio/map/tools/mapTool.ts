import type { IconNode } from 'lucide';
import type { CreatorMode } from '#content/documents/creatorTool.ts';
import type { ViewportHelpers } from '../viewport/viewportHelpers.ts';
import type { BrushSettings } from './brushStroke.ts';

export type Press = Pick<MouseEvent, 'shiftKey' | 'altKey' | 'timeStamp'>;

/** What a click is about to place. Until then the wheel raises it and the bracket keys turn it. */
export interface PendingPlacement {
  /** Whether there is something to place. */
  readonly isActive: boolean;
  /** What a click does, as in "click spawns". */
  readonly verb: string;
  /** The asset id or object type that recommends the snap step, if it isn't the chosen asset. */
  readonly snapsLike?: string | undefined;
  /** How far it is raised, in metres. */
  readonly previewHeight: number;
  raiseTo(height: number): void;
  turn(degrees: number): void;
  /** Forgets what a new world, selection or tool makes pointless. */
  reset(): void;
  /** Why a click places nothing now; empty if it does. */
  readonly refusal?: string;
  /** What Escape and a right click do. */
  cancel(): void;
  /** The status after a right click. */
  readonly cancelled: string;
  /** Whether a right click with a free cursor also enters the world. */
  readonly entersWorld?: boolean;
}

/** A tool of the Map Workshop. What only one tool knows and does stands in its own module. */
export interface MapTool {
  readonly label: string;
  readonly icon: IconNode;
  /** The number key that chooses it. */
  readonly digit?: number;
  /** Shown in the properties panel. */
  readonly help: string;
  /** The title and the panels of its tool menu. */
  readonly menuTitle: string;
  readonly menuPanels: readonly ('library' | 'properties')[];
  /** What the properties panel edits. */
  readonly edits: 'selection' | 'terrain';
  /** Whether a click selects, and so a double click steps into a group. */
  readonly selects?: boolean;
  readonly placement?: PendingPlacement;
  click(press: Press): Promise<void> | void;
  /** Shows what a click would do. Call once per frame; `freely` bypasses snapping. */
  preview?(helpers: ViewportHelpers, freely: boolean): void;
  /** The edit that the held mouse button is making. */
  readonly stroke?: object | undefined;
  /** Continues the stroke. Call once per frame, with the time in milliseconds. */
  continueStroke?(now: number): void;
  finishStroke?(): Promise<void>;
  /** Drops the stroke. */
  cancelStroke?(): void;
}

interface SpawnTool extends MapTool {
  readonly placement: PendingPlacement & SpawnSettings;
}

/** How the chosen asset will be placed. */
export interface SpawnSettings {
  /** "block", "door", a marker type, a creator asset id, or "template/" and a door's id. */
  readonly asset: string;
  chooseAsset(id: string): void;
  /** In degrees. */
  yaw: number;
  scale: number;
  readonly previewHeight: number;
}

interface TerrainTool extends MapTool {
  readonly settings: BrushSettings;
}

/** The settings that other panels edit are typed here; each tool keeps the rest to itself. */
export interface MapTools extends Readonly<Record<CreatorMode, MapTool>> {
  readonly spawn: SpawnTool;
  readonly terrain: TerrainTool;
}
