// What a line of the text host means.

/** One shape for each kind, so that a look at the kind tells the shape. */
type Each<Kind extends string, Rest = unknown> = Kind extends string ? { readonly kind: Kind } & Rest : never;

type Errand = 'goes' | 'uses' | 'stops' | 'leaves' | 'joins';

/** What happens at once. */
export type Order =
  | Each<'says' | 'console', { readonly who: string; readonly text: string }>
  | Each<Errand, { readonly who: string; readonly target: string }>
  | Each<'score' | 'rematch'>;

export type Line = Order | Each<'wait', { readonly seconds: number }> | Each<'nothing' | 'quit'>;

const LONGEST_WAIT = 3600;
const NAME = '[\\p{L}\\p{N}_-]{1,24}';
const SPEECH = new RegExp(`^(${NAME})(:|>)(.*)$`, 'u');
const ERRAND = new RegExp(`^(${NAME}) (goes|uses|stops|joins|leaves)(?: (.+))?$`, 'u');

/** Throws when it means nothing. */
export function readLine(given: string): Line {
  const line = given.trim();
  if (line === '' || line.startsWith('#')) return { kind: 'nothing' };
  if (line === 'score' || line === 'rematch' || line === 'quit') return { kind: line };
  if (line === 'wait end') return { kind: 'wait', seconds: LONGEST_WAIT };
  const [, wait] = /^wait (\d+(?:\.\d+)?)$/.exec(line) ?? [];
  if (wait !== undefined) return { kind: 'wait', seconds: Math.min(Number(wait), LONGEST_WAIT) };
  const [, speaker, mark, text = ''] = SPEECH.exec(line) ?? [];
  if (speaker !== undefined) {
    return { kind: mark === ':' ? 'says' : 'console', who: speaker, text: text.trim() };
  }
  const [, who, errand, target = ''] = ERRAND.exec(line) ?? [];
  if (who !== undefined) return { kind: errand as Errand, who, target };
  throw new Error(`"${line}" means nothing here. Try: Ann: hello`);
}
