import type { BlockIo } from '../language/blockDefinition.ts';
import { slot } from '../language/slots.ts';
import { numeric, timerName } from '../language/values.ts';
import { type BlockTable, shapes } from './shapes.ts';

const { value, action, hat } = shapes('Timers', 3);
const NAME = slot('NAME', 'Text');
const nameOf = (io: BlockIo): string => timerName(io.get('NAME'));

export const TIMER_BLOCKS: BlockTable = {
  zb_timer_start: action('Start timer %1 for %2 seconds', [NAME, slot('SECONDS', 'Number')], (io) =>
    io.rt.startTimer(nameOf(io), numeric(io.get('SECONDS'))),
  ),
  zb_timer_cancel: action('Cancel timer %1', [NAME], (io) => io.rt.cancelTimer(nameOf(io))),
  zb_timer_remaining: value('Seconds left on timer %1', [NAME], 'Number', (io) =>
    io.rt.timerRemaining(nameOf(io)),
  ),
  zb_timer_finished: hat(
    'When timer %1 finishes',
    [NAME],
    'timerFinished',
    [],
    (io) => nameOf(io) === io.context.timer,
  ),
};
