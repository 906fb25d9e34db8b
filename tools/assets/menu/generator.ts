import type { AssetGenerator } from '../generator.ts';
import { DEVLOG } from './devlog.ts';

const svg = (viewBox: string, ...shapes: readonly string[]): string =>
  [`<svg xmlns="http://www.w3.org/2000/svg" viewBox="${viewBox}">`, ...shapes, '</svg>'].join('\n');

const stud = (x: number, y: number): string =>
  `<path d="M${x - 19} ${y - 10}v10a19 9.5 0 0 0 38 0v-10z" fill="#e8743b"/><ellipse cx="${x}" cy="${y - 10}" rx="19" ry="9.5" fill="#ffd39a"/>`;

/** The brick of the window's icon. */
const MENU_MARK = svg(
  '36 44 184 184',
  '<path d="M40 104 128 60l88 44-88 44z" fill="#ffb259"/>',
  '<path d="M40 104v64l88 44v-64z" fill="#e8743b"/>',
  '<path d="M216 104v64l-88 44v-64z" fill="#b44a25"/>',
  ...[stud(128, 85), stud(90, 104), stud(166, 104), stud(128, 123)],
);

/** The default character's head and shoulders. */
const PLAYER_AVATAR = svg(
  '0 0 64 64',
  '<rect width="64" height="64" fill="#72a5bf"/>',
  '<path d="M27 40h10v12H27z" fill="#b98658"/>',
  '<path d="m8 64 4-11 14-5 6 5 6-5 14 5 4 11z" fill="#e8743b"/>',
  '<path d="M20 18h24v17l-7 9H27l-7-9z" fill="#d6a273"/>',
  '<path d="m18 29-1-13 8-7 17-1 5 8-1 13-4-9-13 1-7-2z" fill="#3b2a1e"/>',
  '<path d="M25 28h3v4h-3zm11 0h3v4h-3z" fill="#33241a"/>',
  '<path d="M28 37h8l-2 2h-4z" fill="#9a5a3c"/>',
);

const file = (text: string) => () => new TextEncoder().encode(`${text}\n`);

export default {
  'brand/menu-mark.svg': file(MENU_MARK),
  'ui/player-avatar.svg': file(PLAYER_AVATAR),
  'ui/devlog.json': file(JSON.stringify(DEVLOG, null, 2)),
} satisfies AssetGenerator;
