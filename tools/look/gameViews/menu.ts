// The pages of the main menu, in both themes.
import type { Game } from '#testing/browser/openGame.ts';
import { screenViewsWithTouch } from '../screenView.ts';

const click = ({ page }: Game, name: string) => page.getByRole('button', { name, exact: true }).click();

async function scrollTo({ page }: Game, text: string): Promise<void> {
  await page.getByText(text, { exact: true }).evaluate((element) => element.scrollIntoView());
}

async function workshop(game: Game): Promise<void> {
  await game.page.evaluate(() => {
    const state = __qv.mainMenu.workshopState;
    for (const slot of ['head', 'shirt', 'vest', 'pants', 'shoes', 'backpack']) {
      state.equip(state.catalog({ slot })[0]?.[0] ?? '');
    }
  });
  await click(game, 'Character Workshop');
  await game.step(0.1);
}

const home = ({ page }: Game) => page.locator('.devlog h3').waitFor();
const play = (game: Game) => click(game, 'Play');

export default [
  ...screenViewsWithTouch(
    {
      'menu-home': home,
      'menu-news': (game) => click(game, 'Read blog'),
      'menu-play': play,
      'menu-addons': (game) => click(game, 'Addons'),
      'menu-settings': (game) => click(game, 'Settings'),
      async 'menu-controls'(game) {
        await click(game, 'Settings');
        await game.page.getByText('Keyboard and touch customization').click();
        await game.page.getByLabel('Input profile').selectOption('shooter');
        await game.page.locator('summary', { hasText: 'Sprint' }).click();
        await game.page.getByRole('combobox', { name: 'Binding' }).selectOption('KeyG');
        await scrollTo(game, 'Input profile');
      },
      'menu-workshop': workshop,
      async 'menu-catalog'(game) {
        await workshop(game);
        await scrollTo(game, 'Clothing & gear catalog');
        await game.page.locator('.workshop-catalog img').nth(6).waitFor();
      },
    },
    { mode: 'war', preferences: { theme: 'dark' } },
  ),
  ...screenViewsWithTouch(
    { 'menu-light-home': home, 'menu-light-play': play },
    { mode: 'war', preferences: { theme: 'light' }, files: { 'addons/torn/manifest.json': '{"id":' } },
  ),
];
