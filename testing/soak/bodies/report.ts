import type { Finding } from './recorder.ts';

/** Where a search found it. */
export interface SeedFinding extends Finding {
  readonly seed: number;
}

const LISTED_PER_KIND = 8;

/** Kinds with the most findings first, and the worst of each first, with the arguments that repeat it. */
export function report(name: string, findings: readonly SeedFinding[], runs: number): string {
  const kinds = [...new Set(findings.map(({ kind }) => kind))];
  const groups = kinds
    .map((kind) => findings.filter((finding) => finding.kind === kind))
    .sort((a, b) => b.length - a.length);
  return [
    `${findings.length} findings in ${runs} runs`,
    ...groups.flatMap((group) => section(name, group)),
  ].join('\n');
}

function section(name: string, findings: readonly SeedFinding[]): string[] {
  const worst = findings.toSorted((a, b) => b.size - a.size).slice(0, LISTED_PER_KIND);
  return [`  ${findings[0]?.kind}: ${findings.length}`, ...worst.map((finding) => line(name, finding))];
}

const line = (name: string, { size, unit, at, state, frame, seed }: SeedFinding): string =>
  `    ${size.toFixed(2)} ${unit}, ${state} at (${at.map((part) => part.toFixed(1)).join(', ')}), ` +
  `step ${frame}: ${name} --seed ${seed} --trace`;
