import type { BlockBuilders } from './blockBuilders.ts';
import { type LogicProject, newLogicProject, type SavedBlock } from './logicProject.ts';

/** Two groups score for every second in which they alone stand in the zone "Center". */
export function captureExample({
  block,
  ref,
  script,
  respawn,
  give,
  get,
  set,
  change,
  template,
  greater,
  when,
}: BlockBuilders): LogicProject {
  const group = (id: string) => ref('group', id);
  const scoreOf = (id: string) => get('score', group(id));
  const sizeOf = (id: string) => block('list_count', { LIST: block('group_members', { GROUP: group(id) }) });
  const join = (id: string) => block('group_add', { MEMBER: block('player'), GROUP: group(id) });
  const startClock = () => block('timer_start', { NAME: 'Clock', SECONDS: 1 });
  const notice = (id: string) =>
    when(
      block('in_group', { MEMBER: block('player_of', { CHARACTER: block('list_item') }), GROUP: group(id) }),
      set(`${id}Present`, true),
    );
  const hold = (id: string, name: string) => [set('holder', name), change('score', 1, group(id))];
  const line = (id: string, y: number, value: SavedBlock) =>
    block('hud_text', { VALUE: value }, { NAME: id, ANCHOR: 'top-center', Y: y, WIDTH: 400, HEIGHT: 28 }, id);

  const matchLength = {
    NAME: 'Match length (seconds)',
    ID: 'match-length',
    KIND: 'number',
    DEFAULT: 30,
    MIN: 5,
    MAX: 900,
  };
  const setup = [
    block('create_group', {}, { NAME: 'Red' }, 'red'),
    block('create_group', {}, { NAME: 'Blue' }, 'blue'),
    give('score', 'Score', group('red')),
    give('blue-score', 'Score', group('blue')),
    set('score', 0, group('red')),
    set('score', 0, group('blue')),
    give('clock', 'Seconds left'),
    set('clock', block('setting_value', { SETTING: ref('setting_ref', 'match-length') })),
    give('holder', 'Center held by'),
    set('holder', 'Nobody'),
    give('winner', 'Winner'),
    set('winner', ''),
    give('redPresent', 'Red in zone'),
    give('bluePresent', 'Blue in zone'),
    block('show_hud', { HUD: ref('hud_ref', 'capture-hud') }),
    startClock(),
  ];
  const finish = [
    when(
      greater(scoreOf('red'), scoreOf('blue')),
      set('winner', 'Red wins'),
      when(greater(scoreOf('blue'), scoreOf('red')), set('winner', 'Blue wins'), set('winner', 'Draw')),
    ),
    block('announce', { MESSAGE: get('winner'), AUDIENCE: block('all_players') }),
  ];
  const tick = [
    set('redPresent', false),
    set('bluePresent', false),
    block('for_each', {
      LIST: block('zone_contents', { ZONE: block('zone_named', { NAME: 'Center' }) }),
      DO: [notice('red'), notice('blue')],
    }),
    when(
      get('redPresent'),
      when(get('bluePresent'), set('holder', 'Contested'), hold('red', 'Red')),
      when(get('bluePresent'), hold('blue', 'Blue')),
    ),
    change('clock', -1),
    when(greater(get('clock'), 0), startClock(), finish),
  ];
  const lines = [
    line(
      'scoreboard',
      15,
      template('Red {1} : {2} Blue · {3} s', scoreOf('red'), scoreOf('blue'), get('clock')),
    ),
    line('held-by', 44, template('Center: {1}', get('holder'))),
    line('outcome', 73, template('{1}', get('winner'))),
  ];
  return {
    ...newLogicProject(),
    id: 'capture-point-example',
    name: 'Capture Point',
    kind: 'mode',
    scripts: [
      script('settings', 'Settings', block('launch_setting', {}, matchLength, 'match-length')),
      script('setup', 'Setup', block('world_start'), ...setup),
      script(
        'players',
        'Players',
        block('player_joined'),
        when(greater(sizeOf('red'), sizeOf('blue')), join('blue'), join('red')),
      ),
      respawn(),
      script('scoring', 'Clock and scoring', block('timer_finished', { NAME: 'Clock' }), ...tick),
      script(
        'hud',
        'HUD layout',
        block('create_hud', { ITEMS: lines }, { NAME: 'Capture HUD' }, 'capture-hud'),
      ),
    ],
  };
}
