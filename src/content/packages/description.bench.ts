// Parse times of the longest package descriptions, made of unmatched and matched delimiters.
import { report, time } from '#testing/bench/measure.ts';
import { parsePackageDescription } from './parseDescription.ts';

const record = { directory: 'addons', folder: 'example' };
for (const mark of ['[', '[a](', '*', '**a', '`a', '- \n']) {
  const text = mark.repeat(262_144 / mark.length);
  const { median } = time(() => parsePackageDescription(text, record, 'http://game.test/'), { runs: 3 });
  report(`256 KiB of ${JSON.stringify(mark)}`, median, 'ms', 500);
}
