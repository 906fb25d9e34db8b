// Import this first, to generate the same bytes on every machine: players can only join a server whose files are
// identical. Engines and processors disagree about the last digit of these functions. Single precision cuts it off.
// Arithmetic and square roots are exact everywhere. The operator `**` isn't, and can't be replaced: use `Math.pow`.
const FUNCTIONS = [
  'sin',
  'cos',
  'tan',
  'asin',
  'acos',
  'atan',
  'atan2',
  'exp',
  'log',
  'log2',
  'log10',
  'pow',
  'cbrt',
] as const;

for (const name of FUNCTIONS) {
  const precise: (...values: number[]) => number = Math[name];
  Math[name] = (...values: number[]) => Math.fround(precise(...values));
}

// Rounded, the length of a vector could be less than one of its coordinates.
Math.hypot = (...values) => Math.sqrt(values.reduce((sum, value) => sum + value * value, 0));
