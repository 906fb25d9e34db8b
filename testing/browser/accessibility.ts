import axe from 'axe-core';
import type { Page } from 'playwright-core';

/** Runs axe-core on the page or a part of it. Returns one line for each element with a serious or critical violation. */
export async function seriousViolations(page: Page, selector = 'html'): Promise<string[]> {
  // The pages' content policy refuses injected script tags.
  await page.evaluate(axe.source);
  const { violations } = await page.evaluate<axe.AxeResults>(`axe.run(${JSON.stringify(selector)})`);
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) =>
      nodes.map(({ target, failureSummary }) => `${id} at ${target}: ${failureSummary}`),
    );
}
