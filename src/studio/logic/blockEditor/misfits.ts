import * as Blockly from 'blockly/core';

const WARNING_ID = 'misfit';

/** Where a type's name would read badly in a sentence. */
const PHRASES: ReadonlyMap<string, string> = new Map([
  ['Text', 'text'],
  ['Boolean', 'Yes or No'],
  ['World', 'the world'],
  ['Server', 'the server'],
  ['Hud', 'a HUD'],
  ['HudButton', 'a HUD button'],
]);

/** The blocks that turn a refused value into one that the slot takes. */
const CONVERTERS = [
  { block: 'Character of', from: ['Player'], to: 'Character' },
  { block: 'Player of', from: ['Character'], to: 'Player' },
  { block: 'Position of', from: ['Zone', 'Character', 'Player', 'World object'], to: 'Position' },
  { block: 'Zone named', from: ['Text'], to: 'Zone' },
  { block: 'Point named', from: ['Text'], to: 'Position' },
];

const phrase = (type: string): string => PHRASES.get(type) ?? `a ${type.toLowerCase()}`;

/** When a block is dropped on a slot that refuses it, says why on the block, until the next drag of it or undo. */
export function explainMisfits(workspace: Blockly.WorkspaceSvg): void {
  let slot: Blockly.Connection | undefined;
  // The editor moves a refused block away before it reports the drop.
  const onPointerUp = (): void => {
    const block = Blockly.common.getSelected();
    slot = workspace.isDragging() && block instanceof Blockly.BlockSvg ? refusingSlot(block) : undefined;
  };
  window.addEventListener('pointerup', onPointerUp, { capture: true });
  const showReason = (block: Blockly.Block | null | undefined, isShown: boolean): void => {
    void block?.getIcon(Blockly.icons.WarningIcon.TYPE)?.setBubbleVisible(isShown);
  };
  let refused = '';
  workspace.addChangeListener((event) => {
    if (!(event instanceof Blockly.Events.BlockDrag) || !event.blockId) return;
    // An open bubble covers other blocks.
    showReason(workspace.getBlockById(refused), false);
    const block = workspace.getBlockById(event.blockId);
    const isRefused = !event.isStart && block?.outputConnection?.isConnected() === false;
    const reason = isRefused && slot ? refusalOf(slot, block.outputConnection) : null;
    block?.setWarningText(reason, WARNING_ID);
    if (!reason) return;
    refused = event.blockId;
    showReason(block, true);
  });
}

/** The slot that a dragged block would snap to if its type fitted. */
function refusingSlot(block: Blockly.BlockSvg): Blockly.Connection | undefined {
  const { workspace, outputConnection: output } = block;
  if (!output) return undefined;
  // Connections keep their own positions until the drop.
  const { x, y } = Blockly.utils.Coordinate.sum(block.getRelativeToSurfaceXY(), output.getOffsetInBlock());
  let nearest: Blockly.Connection | undefined;
  let range = Blockly.config.snapRadius;
  for (const { inputList } of workspace.getAllBlocks(false)) {
    for (const { connection } of inputList) {
      if (!(connection instanceof Blockly.RenderedConnection)) continue;
      const distance = Math.hypot(connection.x - x, connection.y - y);
      const reason = workspace.connectionChecker.canConnectWithReason(output, connection, false);
      if (distance > range || reason !== Blockly.Connection.REASON_CHECKS_FAILED) continue;
      nearest = connection;
      range = distance;
    }
  }
  return nearest;
}

export function refusalOf(slot: Blockly.Connection, output: Blockly.Connection): string {
  const [given = ''] = output.getCheck() ?? [];
  const taken = slot.getCheck() ?? [];
  const last = taken.length > 1 ? ` or ${phrase(taken.at(-1) ?? '')}` : '';
  const first = taken.slice(0, Math.max(1, taken.length - 1)).map(phrase);
  const reason = `This slot takes ${first.join(', ')}${last}, not ${phrase(given)}.`;
  if (given === 'Zone' && taken.includes('Text')) return `${reason} Use a text block with its name.`;
  const converter = CONVERTERS.find(({ from, to }) => from.includes(given) && taken.includes(to));
  return converter ? `${reason} Put it into "${converter.block}" first.` : reason;
}
