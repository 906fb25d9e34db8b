// Turns a character's input into tool commands, and runs them.
import { CREATOR_ITEM_KIND, type CreatorMode, ITEM_TOOL_MODES } from '#content/documents/creatorTool.ts';
import { reasonOf } from '#core/reasonOf.ts';
import type { Character } from '#simulation/characterEntity/character.ts';
import { aimMove } from '../construction/movePreview.ts';
import { changeDistance, grab, release, rotateByMouse } from './gravityTool.ts';
import type { ToolCommand, ToolGunState } from './toolGunState.ts';

/** Reads and consumes one step's tool input. */
export function readToolInput(tool: ToolGunState): void {
  const { character, world, creator, construction } = tool;
  if (tool.held && !tool.held.body.isValid()) tool.release();
  if (!character || character.seated || !world.playing) {
    construction.interrupt();
    tool.wasUsing = false;
    tool.wasAiming = false;
    return;
  }
  const { input } = character;
  const { useTool = false, aim = false, toolWheel, toolRotate } = input;
  const clicked = useTool && !tool.wasUsing;
  const rightClicked = aim && !tool.wasAiming;
  tool.wasUsing = useTool;
  tool.wasAiming = aim;
  input.toolWheel = 0;
  input.toolRotate = undefined;

  const mode = creator.trySelect(modeInHand(tool, character));
  if (mode === 'manipulate') aimStagedMove(tool, character);
  else construction.interrupt();
  if (mode && clicked) creator.submit({ input: 'use' });
  if (mode !== 'manipulate') return;
  if (rightClicked) creator.submit({ input: 'throw' });
  if (toolWheel) creator.submit({ input: 'wheel', amount: toolWheel });
  if (toolRotate?.some(Boolean)) creator.submit({ input: 'rotate', amount: toolRotate });
}

function modeInHand({ creatorMode }: ToolGunState, { item: { def } }: Character): CreatorMode | undefined {
  if (def.kind !== 'tool') return undefined;
  return def.tool === CREATOR_ITEM_KIND ? creatorMode : ITEM_TOOL_MODES[def.tool ?? ''];
}

function aimStagedMove({ construction, world }: ToolGunState, character: Character): void {
  const { move } = construction;
  if (!move) return;
  if (construction.allowed(move.target, 'grab')) aimMove(world, character, move);
  else construction.move = undefined;
}

/** Returns what a spawn click made. */
export function runToolCommand(tool: ToolGunState, command: ToolCommand): unknown {
  const { character, construction, held } = tool;
  if (command.action === 'spawn') return command.input === 'use' ? tool.place() : undefined;
  if (!character) return undefined;
  switch (command.input) {
    case 'use':
      try {
        click(tool, character);
      } catch (refusal) {
        tool.say(reasonOf(refusal));
      }
      break;
    case 'throw':
      rightClick(tool);
      break;
    case 'wheel':
      if (held) changeDistance(tool, command.amount);
      break;
    case 'rotate': {
      const turned = construction.move?.turned ?? held?.rotation;
      if (turned) rotateByMouse(turned, ...command.amount);
    }
  }
  return undefined;
}

function click(tool: ToolGunState, character: Character): void {
  const { construction } = tool;
  if (construction.action !== 'grab') construction.use();
  else if (tool.held) tool.release();
  else if (construction.move) construction.commitMove();
  else if (!construction.beginMove(construction.pick())) grab(tool, character);
}

function rightClick(tool: ToolGunState): void {
  const { construction } = tool;
  if (construction.move || construction.first) {
    tool.say(construction.move ? 'Move preview cancelled' : 'Selection cancelled');
    construction.deselect();
  } else {
    release(tool, true);
  }
}
