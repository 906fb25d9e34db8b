import { hex } from '../../js/sdk/modes.js';

const WIDTH = 150;

const text = (id, width, more = {}) => ({ id, kind: 'text', label: '', width, height: 26, ...more });

/** Both sides' scores and the time at the top of the screen, and below them the state of the viewer's capture point. */
export const SCOREBOARD = {
  name: 'War',
  children: [
    {
      id: 'war',
      kind: 'panel',
      anchor: 'top-center',
      y: 12,
      width: 2 * WIDTH + 110,
      height: 74,
      color: '#12212cb0',
      flow: 'column',
      gap: 4,
      children: [
        {
          id: 'points',
          kind: 'panel',
          width: 2 * WIDTH + 90,
          height: 30,
          color: '#0000',
          flow: 'row',
          children: [text('first', WIDTH), text('time', 70), text('second', WIDTH)],
        },
        text('here', 2 * WIDTH + 90),
      ],
    },
  ],
};

const formatTime = (seconds) =>
  `${Math.floor(seconds / 60)}:${String(Math.floor(seconds % 60)).padStart(2, '0')}`;

/** The scoreboard's live values, from a viewer's status. */
export function scoreboardValues({ sides, remaining, here }) {
  const [first, second] = sides.map(({ label, color, points }) => ({
    value: `${label} ${points}`,
    color: hex(color),
  }));
  return {
    first,
    second,
    time: { value: formatTime(remaining) },
    here: here ? { value: here } : { visible: false },
  };
}
