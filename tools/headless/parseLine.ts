// The headless host's command lines.

/** Distributes over `Kind`, producing a discriminated union. */
type Each<Kind extends string, Rest = unknown> = Kind extends string ? { readonly kind: Kind } & Rest : never;

type PlayerAction = 'goes' | 'uses' | 'stops' | 'waits' | 'continues' | 'leaves' | 'joins';

/** A command that takes effect immediately. */
export type Order =
  | Each<'says' | 'console', { readonly who: string; readonly text: string }>
  | Each<PlayerAction, { readonly who: string; readonly target: string }>
  | Each<'score' | 'rematch'>;

/**
 * `runLines` deals with waits, empty lines and quitting itself, so `TextRound.run` takes the
 * narrower `Order`.
 */
export type Line = Order | Each<'wait', { readonly seconds: number }> | Each<'nothing' | 'quit'>;

export const HELP = `
Ann: hello              says something; "Ann: /help" lists the chat's commands
Ann> status             runs a console command; "Ann> help" lists them
Ann goes plaza          walks to a place, a player, or "12 -40"
Ann uses                does what the interact key does
Ann stops
Ann waits               stays dead after her next death, until "Ann continues"
Ann joins, Ann leaves
wait 30                 lets so many seconds pass; "wait end" waits for the end of the round
score                   the teams' points; in a mode without any, the data of each player's HUD
rematch                 begins the next round
quit
`;

const MAX_WAIT_SECONDS = 3600;
const NAME = '[\\p{L}\\p{N}_-]{1,24}';
/**
 * A name can't contain either mark, so the first one splits the line: "Ann: a > b" is speech with
 * the text "a > b". The mark must follow the name without a space.
 */
const SPEECH = new RegExp(`^(${NAME})(:|>)(.*)$`, 'u');
/**
 * The target is optional for each action, so a bare "Ann goes" parses too, with an empty target,
 * and it is left to the round to refuse it.
 */
const PLAYER_ACTION = new RegExp(`^(${NAME}) (goes|uses|stops|waits|continues|joins|leaves)(?: (.+))?$`, 'u');

/** Throws on an unrecognised line. */
export function parseLine(given: string): Line {
  const line = given.trim();
  if (line === '' || line.startsWith('#')) return { kind: 'nothing' };
  if (line === 'score' || line === 'rematch' || line === 'quit') return { kind: line };
  // Waiting stops as soon as the round is over, so the longest wait serves as "until the end",
  // provided that the end comes within 3600 seconds.
  if (line === 'wait end') return { kind: 'wait', seconds: MAX_WAIT_SECONDS };
  const [, wait] = /^wait (\d+(?:\.\d+)?)$/.exec(line) ?? [];
  // "wait 2.5" gives 2.5 seconds, and "wait 5000" is cut to 3600.
  if (wait !== undefined) return { kind: 'wait', seconds: Math.min(Number(wait), MAX_WAIT_SECONDS) };
  // A failed match gives null; the empty array in its place leaves `speaker` undefined.
  const [, speaker, mark, text = ''] = SPEECH.exec(line) ?? [];
  if (speaker !== undefined) {
    return { kind: mark === ':' ? 'says' : 'console', who: speaker, text: text.trim() };
  }
  const [, who, action, target = ''] = PLAYER_ACTION.exec(line) ?? [];
  if (who !== undefined) return { kind: action as PlayerAction, who, target };
  throw new Error(`"${line}" means nothing here. Try: Ann: hello`);
}
