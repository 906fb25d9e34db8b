import { expect, test } from 'vitest';
import { openSourcePage } from '#testing/browser/sourcePage.ts';

test.each([
  ['at once', 'new Promise((resolve) => setTimeout(resolve, 50))'],
  ['after the placeholders have appeared', 'placeholders'],
])('every picture is drawn, even if the graphics fail and recover %s', async (_, wait) => {
  const { page, close } = await openSourcePage();
  const visiblePixels = await page.evaluate(`(async () => {
    const { readPixels } = WebGL2RenderingContext.prototype;
    let reads = 0;
    WebGL2RenderingContext.prototype.readPixels = function (...args) {
      reads++;
      if (reads === 2) {
        const failure = this.getExtension('WEBGL_lose_context');
        this.canvas.addEventListener('webglcontextlost', async () => {
          await ${wait};
          failure.restoreContext();
        });
        failure.loseContext();
      }
      readPixels.apply(this, args);
    };
    const { ContentThumbnails } = await import('/src/client/models/previews/thumbnails/contentThumbnails.ts');
    const thumbnails = new ContentThumbnails(document.body);
    const images = ['tank', 'heli', 'jet'].map((content) =>
      thumbnails.image({ id: content, kind: 'vehicle', content, label: content }),
    );
    const waitFor = (image, text) =>
      new Promise((resolve) =>
        image.addEventListener('load', () => {
          if (image.src.startsWith(text)) resolve();
        }),
      );
    // A placeholder is an SVG.
    const placeholders = Promise.all(images.slice(1).map((image) => waitFor(image, 'data:image/svg')));
    const loaded = images.map((image) => waitFor(image, 'data:image/png'));
    document.body.append(...images);
    await Promise.all(loaded);
    return images.map((image) => {
      const picture = new OffscreenCanvas(160, 120).getContext('2d');
      picture.drawImage(image, 0, 0);
      return picture.getImageData(0, 0, 160, 120).data.filter((value, n) => n % 4 === 3 && value > 0).length;
    });
  })()`);
  await close();
  expect(visiblePixels).toHaveLength(3);
  for (const count of visiblePixels as number[]) expect(count).toBeGreaterThan(1000);
});
