// The example projects of the Logic Workshop.
import { type BlockBuilders, blockBuilders } from './blockBuilders.ts';
import { captureExample } from './captureExample.ts';
import { type LogicProject, newLogicProject } from './logicProject.ts';

/** `kind` is "capture", "flow", "signals" or "scoring". */
export function logicExample(kind: string): LogicProject {
  const examples = new Map([
    ['capture', captureExample],
    ['flow', flowExample],
    ['signals', signalExample],
  ]);
  return (examples.get(kind) ?? scoringExample)(blockBuilders());
}

function scoringExample({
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
  const team = (id: string) => ref('team', id);
  const killersTeam = () => block('team_of', { CHARACTER: block('killer') });
  const join = (id: string) => [
    block('assign_team', { CHARACTER: block('character'), TEAM: team(id) }),
    set('next-red', id !== 'red'),
  ];
  const livingOn = (id: string) => get('living', team(id));
  const other = () => ({ CHARACTER: block('list_item') });
  const isAnotherPlayer = block('and', {
    LEFT: block('exists', { VALUE: block('player_of', other()) }),
    RIGHT: block('not', {
      VALUE: block('compare', { LEFT: block('list_item'), RIGHT: block('character') }, { OP: 'eq' }),
    }),
  });
  const countPlayer = when(
    block('exists', { VALUE: block('team_of', other()) }),
    change('living', 1, block('team_of', other())),
  );
  const score = (id: string, name: string, color: string) =>
    block(
      'hud_text',
      { VALUE: template(`${name} {1}`, get('kill-count', team(id))) },
      { NAME: name, COLOR: color, WIDTH: 156, HEIGHT: 36 },
      `${id}-score-text`,
    );
  const scoreboard = block(
    'hud_panel',
    { ITEMS: [score('red', 'Red', '#ff957c'), score('blue', 'Blue', '#a6d5ff')] },
    { NAME: 'Scoreboard', ANCHOR: 'top-center', Y: 18, WIDTH: 336, HEIGHT: 54, FLOW: 'row' },
    'scoreboard',
  );
  return {
    ...newLogicProject(),
    id: 'team-scoring-example',
    name: 'Team Scoring',
    kind: 'mode',
    scripts: [
      script(
        'setup',
        'Team Setup',
        block('world_start'),
        block('create_team', {}, { NAME: 'Red' }, 'red'),
        block('create_team', {}, { NAME: 'Blue' }, 'blue'),
        block('relationship', { LEFT: team('red'), RIGHT: team('blue') }, { RELATION: 'hostile' }),
        give('kill-count', 'Kill count', block('all_teams')),
        set('kill-count', 0, team('red')),
        set('kill-count', 0, team('blue')),
        give('living', 'Living players', block('all_teams')),
        give('next-red', 'Next player goes to Red'),
        set('next-red', true),
        block('show_hud', { HUD: ref('hud_ref', 'match-hud') }),
      ),
      script(
        'hud-design',
        'HUD layout',
        block('create_hud', { ITEMS: scoreboard }, { NAME: 'Match HUD' }, 'match-hud'),
      ),
      script(
        'assign',
        'Team Assignment',
        block('player_spawn'),
        set('living', 0, team('red')),
        set('living', 0, team('blue')),
        block('for_each', { LIST: block('all_characters'), DO: when(isAnotherPlayer, countPlayer) }),
        when(
          greater(livingOn('blue'), livingOn('red')),
          join('red'),
          when(
            greater(livingOn('red'), livingOn('blue')),
            join('blue'),
            when(get('next-red'), join('red'), join('blue')),
          ),
        ),
      ),
      respawn(),
      script(
        'score',
        'Scoring',
        block('character_death'),
        when(block('exists', { VALUE: killersTeam() }), change('kill-count', 1, killersTeam())),
      ),
    ],
  };
}

const signalExample = ({ block, script, give, set }: BlockBuilders): LogicProject => ({
  ...newLogicProject(),
  id: 'signal-example',
  name: 'Signal example',
  scripts: [
    script(
      'send',
      'Send signal',
      block('world_start'),
      give('ready', 'Ready'),
      block('send_signal', { SIGNAL: 'Begin' }),
    ),
    script('receive', 'Receive signal', block('signal_received', { SIGNAL: 'Begin' }), set('ready', true)),
  ],
});

const flowExample = ({ block, script, give, get, set, change, list }: BlockBuilders): LogicProject => ({
  ...newLogicProject(),
  id: 'flow-example',
  name: 'Flow and Timers',
  scripts: [
    script(
      'setup',
      'Start',
      block('world_start'),
      give('items', 'Numbers'),
      set('items', list(3, 4)),
      give('total', 'Total'),
      set('total', 0),
      give('received', 'Received total'),
      block('timer_start', { NAME: 'Start adding', SECONDS: 2 }),
    ),
    script(
      'flow',
      'Add the numbers',
      block('timer_finished', { NAME: 'Start adding' }),
      block('for_each', {
        LIST: get('items'),
        DO: [block('wait', { SECONDS: 1 }), change('total', block('list_item'))],
      }),
      block('send_signal_data', { SIGNAL: 'Added', DATA: get('total') }),
    ),
    script(
      'result',
      'Receive the total',
      block('signal_received', { SIGNAL: 'Added' }),
      set('received', block('signal_data')),
    ),
  ],
});
