import type { PerformanceOverlay } from '#client/screens/debug/performanceOverlay.ts';
import type { PackageManager } from '#game/packages/packageManager.ts';
import type { Status } from '#game/world/rounds/playerRequests.ts';
import type { SessionEvents } from '#game/world/rounds/session.ts';
import type { World } from '#game/world/world.ts';
import type { ChannelSelection } from '#session/chat/input/channelSelection.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import type { SoundSystem } from '../audio/soundSystem.ts';
import type { Viewmodel } from '../camera/heldItem/heldItemView.ts';
import type { PlayerView } from '../camera/playerView.ts';
import type { PlayerController } from '../controls/playerController.ts';
import type { Hud } from '../hud/hud.ts';
import type { DeviceInput } from '../input/deviceInput.ts';
import type { MainMenu } from '../menu/mainMenu.tsx';
import type { RemoteSession } from '../network/remoteSession.ts';
import type { BrowserPresentation } from '../presentation/browserPresentation.ts';
import type { Stage } from '../rendering/stage.ts';
import type { Ocean } from '../rendering/water/ocean.ts';
import type { Banner } from '../screens/banner.ts';
import type { ChatPanel } from '../screens/chat/chatPanel.ts';
import type { CommunicationPanel } from '../screens/communication/communicationPanel.ts';
import type { DeveloperConsole } from '../screens/console/developerConsole.ts';
import type { DeathPresentation } from '../screens/death/deathPresentation.ts';
import type { NpcInspector } from '../screens/debug/npcInspector.ts';
import type { InventoryScreen } from '../screens/inventory/inventoryScreen.ts';
import type { ScreenHandle } from '../screens/manager/screenEntry.ts';
import type { ScreenManager } from '../screens/manager/screenManager.ts';
import type { PauseMenu } from '../screens/pause/pauseMenu.ts';
import type { ClientPreferences } from '../settings/clientPreferences.ts';
import type { TouchControls } from '../touch/touchControls.ts';
import type { StatusLine } from '../voice/statusLine.ts';
import type { VoiceClient } from '../voice/voiceClient.ts';

/** The window's world, with what the client adds to it. */
export type ClientWorld = World & {
  readonly stage: Stage;
  readonly ocean: Ocean;
  /** The same as `modes`. */
  readonly availableModes: World['modes'];
  preferences: ClientPreferences;
  readonly packages: PackageManager;
  readonly view: PlayerView;
  /** The content fingerprint from before the first round, as a server's: modes may change their static fields. */
  readonly content: string;
  /** Absent until the window's services are created. */
  voiceClient?: VoiceClient;
  readonly remote: RemoteSession | undefined;
};

/** The state of a game window. It lives as long as the page; the modules of this folder take it as their first argument. */
export interface GameWindow {
  readonly stage: Stage;
  readonly presentation: BrowserPresentation;
  readonly world: ClientWorld;
  /** The keys of the only packages that were loaded, if the server to join lacks some of the player's. */
  readonly serverPackages: readonly unknown[] | undefined;
  readonly input: DeviceInput;
  readonly hands: Viewmodel;

  readonly sound: SoundSystem;
  readonly screens: ScreenManager;
  readonly hud: Hud;
  readonly banner: Banner;
  readonly performanceOverlay: PerformanceOverlay;
  readonly npcInspector: NpcInspector;
  readonly developerConsole: DeveloperConsole;
  readonly channelSelection: ChannelSelection;
  readonly chat: ChatPanel;
  readonly inventory: InventoryScreen;
  readonly voice: VoiceClient;
  readonly communication: CommunicationPanel;
  readonly radioIndicator: StatusLine;
  readonly death: DeathPresentation;
  readonly touch: TouchControls;
  readonly mainMenu: MainMenu;
  readonly pauseMenu: PauseMenu;

  /** The mode of the round that waits behind the main menu. */
  chosenMode: string | undefined;
  /** False until the first round is set up; screen changes aren't applied before. */
  screensReady: boolean;
  systemScreen: ScreenHandle | undefined;
  /** The `performance.now()` time at which the system screen last opened. */
  pauseOpenedAt: number;
  /** The `performance.now()` time from which the player can dismiss the end-of-round card. */
  roundEndDismissibleAt: number;
  deathScreen: ScreenHandle | undefined;
  /** The viewer's status, as of the last frame or input event. */
  lastStatus: Status;
  /** The mode's screen requests during round setup, which wait for its HUD panel; undefined at other times. */
  heldScreenRequests: SessionEvents['screen'][] | undefined;
  /** The local player's controller; kept after their character is gone. */
  driver: PlayerController | undefined;
  /** The player's character in the last frame, and whether it was alive. */
  watchedActor: Character | undefined;
  watchedAlive: boolean;
  /** The character for which the selected radio channel was last sent. */
  radioUser: Character | undefined;
  /** Set by a change of radio channel; blocks talking until the talk and fire controls are released. */
  holdTransmission: boolean;
  /** Scales the local simulation's speed. */
  consoleTimeScale: number;
  /** Resolves when the latest shader warm-up has finished. */
  warmUp: Promise<void>;
}
