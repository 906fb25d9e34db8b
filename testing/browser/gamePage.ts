// The page's half of `openGame`. These functions are serialized into the page, so they can use no imported value.
import type { DebuggingHandle } from '#client/window/debugHandle.ts';
import type { V, Vector3Tuple } from '#core/vector.ts';
import type { ModeServices } from '#game/services/modeServices.ts';
import type { Character } from '#simulation/characterEntity/character.ts';

declare global {
  var __qv: DebuggingHandle;
}

/** What a callback of `game.evaluate` receives. */
export interface GameScope extends Pick<DebuggingHandle, 'world' | 'stage' | 'input' | 'game'> {
  /** The local player's current character. */
  readonly player: Character;
  /** What the running mode knows as `this.game`. */
  readonly services: ModeServices;
  readonly V: typeof V;
  /** Adds a character in civilian clothes, standing on the ground. It has no controller. */
  spawn(x: number, z: number, yaw?: number): Character;
  /** Gives a character an item (a gun comes loaded) and selects it. */
  equip(character: Character, itemId: string): void;
}

/** A camera in place of the player's. */
export interface FreeCamera {
  readonly from: Vector3Tuple;
  readonly to: Vector3Tuple;
  /** Vertical, in degrees. Default: 60. */
  readonly fov?: number;
}

export interface FrameDriver {
  run(frames: number): void;
}

/** Whether the game has captured the mouse and handles its movement. For `page.waitForFunction`. */
export function isMouseCaptured(): boolean {
  const { locked, lockPhase, settledAt } = __qv.input;
  // The browser tells the game a moment after it has captured the mouse.
  return locked && lockPhase === 'locked' && performance.now() > settledAt;
}

/** Whether the end-of-round card has shown for long enough to be dismissed. */
export const isRoundEndDismissible = (): boolean => performance.now() >= __qv.game.roundEndDismissibleAt;

/** Gives every page the same random numbers, so that a test that fails once fails again. */
export function seedRandom(): void {
  let state = 1;
  Math.random = () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}

/** Turns shader compilation and draw calls into no-ops. All of the renderer's JavaScript still runs. */
export function disableDrawing(): void {
  const gl = WebGL2RenderingContext.prototype;
  const skipped = [
    'compileShader',
    'linkProgram',
    'useProgram',
    'clear',
    'blitFramebuffer',
    'generateMipmap',
    'shaderSource',
    'bufferSubData',
    'drawArrays',
    'drawElements',
    'drawArraysInstanced',
    'drawElementsInstanced',
  ];
  for (const name of skipped) Object.assign(gl, { [name]: () => {} });
  const bufferData = gl.bufferData;
  // Reading pixels back still needs its buffer.
  gl.bufferData = function (this: WebGL2RenderingContext, ...args: unknown[]) {
    if (args[0] === gl.PIXEL_PACK_BUFFER) Reflect.apply(bufferData, this, args);
  };
  // Every program is linked, and has neither uniforms nor attributes.
  gl.getProgramParameter = (_program, name) =>
    name === gl.ACTIVE_UNIFORMS || name === gl.ACTIVE_ATTRIBUTES ? 0 : true;
}

export function createScope(sdk: { V: typeof V }): GameScope {
  const { world, stage, input, game } = __qv;
  const scope: GameScope = {
    world,
    stage,
    input,
    game,
    V: sdk.V,
    get player() {
      if (!world.player) throw new Error('The local participant has no character');
      return world.player;
    },
    get services() {
      return (world.mode as unknown as { game: ModeServices }).game;
    },
    spawn(x, z, yaw = 0) {
      const character = world.addCharacter({ team: 'neutral', shirt: 0x6c7d8a });
      scope.services.equipment.outfit(character, 'civilian');
      character.placeOnGround({ x, y: world.groundHeight(x, z), z });
      character.yaw = yaw;
      return character;
    },
    equip(character, itemId) {
      scope.services.equipment.give(character, itemId);
      for (let slot = 0; slot < 10 && character.item.id !== itemId; slot++) character.equipSlot(slot);
      if (character.item.id !== itemId) throw new Error(`The character cannot hold "${itemId}"`);
    },
  };
  return scope;
}

/** Takes the game loop off the display's clock: from now on, frames of 1/60 s run only on demand. */
export async function takeOverFrames(): Promise<FrameDriver> {
  const { scheduler, stage } = __qv;
  let nextFrame: FrameRequestCallback;
  await new Promise<void>((resolve) => {
    scheduler.requestFrame = (frame) => {
      nextFrame = frame;
      resolve();
    };
  });
  // The loop's first frame on the new clock has an arbitrary length; nothing moves yet behind the menu.
  let time = 0;
  const driver: FrameDriver = {
    run(frames) {
      const { render } = stage;
      for (let left = frames; left > 0; left--) {
        // Only the last frame could be seen.
        stage.render = left === 1 ? render : () => {};
        time += 1000 / 60;
        nextFrame(time);
      }
    },
  };
  driver.run(1);
  return driver;
}

/** Renders the world as it is, without advancing it. */
export function renderStill({ world, stage, game, V }: GameScope, free: FreeCamera | undefined): void {
  const { camera } = stage;
  __qv.step(0, 0);
  const { fov } = camera;
  // The hands hang on the camera.
  const hands = free ? camera.children.filter(({ visible }) => visible) : [];
  if (free) {
    camera.position.set(...free.from);
    camera.lookAt(new V(...free.to));
    camera.fov = free.fov ?? 60;
    camera.updateProjectionMatrix();
    const { x, y, z } = camera.position;
    stage.setUnderwater(y < world.waveHeight(x, z));
    stage.followSun(camera.position);
    // Resamples the depths at once; that is otherwise throttled by the clock, which stands still here.
    game.presentation.showSeabed(world.map);
    game.presentation.ocean.update(x, z);
    if (world.player) world.player.model.group.visible = true;
  }
  for (const node of hands) node.visible = false;
  world.cullT = 0;
  world.shadowT = 0;
  world.present();
  game.presentation.followHands(game.hands.muzzles());
  stage.render();
  for (const node of hands) node.visible = true;
  camera.fov = fov;
  camera.updateProjectionMatrix();
}
