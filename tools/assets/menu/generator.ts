import type { AssetGenerator } from '../generator.ts';
import { MENU_MARK, PLAYER_AVATAR } from './artwork.ts';
import { DEVLOG } from './devlog.ts';

const file = (text: string) => () => new TextEncoder().encode(`${text}\n`);

export default {
  'brand/menu-mark.svg': file(MENU_MARK),
  'ui/player-avatar.svg': file(PLAYER_AVATAR),
  'ui/devlog.json': file(JSON.stringify(DEVLOG, null, 2)),
} satisfies AssetGenerator;
