// Renders a vector drawing as a Windows icon.
import { readFileSync, writeFileSync } from 'node:fs';
import { launchBrowser } from '#testing/browser/launchBrowser.ts';

/** Edge lengths in pixels. */
const SIZES = [16, 32, 48, 256];
const HEADER_BYTES = 6;
const ENTRY_BYTES = 16;

export async function writeIcon(drawing: string, icon: string): Promise<void> {
  const source = `data:image/svg+xml;base64,${readFileSync(drawing, 'base64')}`;
  const browser = await launchBrowser();
  const page = await browser.newPage();
  const pictures: Buffer[] = [];
  for (const size of SIZES) {
    await page.setViewportSize({ width: size, height: size });
    await page.setContent(`<img src="${source}" style="position: fixed; inset: 0; width: 100%">`);
    pictures.push(await page.screenshot({ omitBackground: true }));
  }
  await browser.close();
  writeFileSync(icon, iconFile(pictures));
}

/** An icon file holds PNG pictures behind a header with one entry for each. */
function iconFile(pictures: readonly Buffer[]): Buffer {
  const header = Buffer.alloc(HEADER_BYTES + ENTRY_BYTES * pictures.length);
  header.writeUInt16LE(1, 2);
  header.writeUInt16LE(pictures.length, 4);
  let offset = header.length;
  for (const [index, picture] of pictures.entries()) {
    const entry = HEADER_BYTES + ENTRY_BYTES * index;
    // One byte has no room for 256, which is written as 0.
    const size = (SIZES[index] ?? 0) % 256;
    header.writeUInt8(size, entry);
    header.writeUInt8(size, entry + 1);
    header.writeUInt16LE(1, entry + 4);
    header.writeUInt16LE(32, entry + 6);
    header.writeUInt32LE(picture.length, entry + 8);
    header.writeUInt32LE(offset, entry + 12);
    offset += picture.length;
  }
  return Buffer.concat([header, ...pictures]);
}
