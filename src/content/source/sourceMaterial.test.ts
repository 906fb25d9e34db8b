/*
 * Checks `parseSourceMaterial` against one sample full of awkward syntax, then against malformed,
 * too deep and damaged input.
 */
import { expect, it, test } from 'vitest';
import { fuzz } from '#testing/source/fuzz.ts';
import { parseSourceMaterial } from './sourceMaterial.ts';

/**
 * Covers a byte order mark, which counts as white space, `//` inside a word or string, a repeated
 * key whose last value wins, and text after the root block, which is not read.
 */
const MATERIAL = `\uFEFF// A comment { with a brace
"LightmappedGeneric" {
  "$BaseTexture" "Brick/Wall01" // "not" "read"
  $alpha 0.5  $alpha .25
  $url "http://a{b}"  $path a//b
  $quote "say \\"hi\\""
  Proxies { AnimatedTexture { rate 5 } }
} ignored } {`;

/**
 * The root block has depth 0, so 8 levels reach the limit and 9 exceed it.
 */
const nested = (levels: number): string => `a {${'k {'.repeat(levels)}${'}'.repeat(levels)}}`;

it('reads the shader and nested properties', () => {
  const { shader, properties } = parseSourceMaterial(MATERIAL);
  expect(shader).toBe('lightmappedgeneric');
  expect(properties).toEqual({
    $basetexture: 'Brick/Wall01',
    $alpha: '.25',
    $url: 'http://a{b}',
    $path: 'a//b',
    $quote: 'say \\"hi\\"',
    proxies: { animatedtexture: { rate: '5' } },
  });
  // `toEqual` ignores prototypes, so the null prototype needs its own check.
  expect('toString' in properties).toBe(false);
  expect(() => parseSourceMaterial(nested(8))).not.toThrow();
});

it('ignores quotes without a partner, however many there are', () => {
  // Every later quote is escaped, so the first finds no partner. Searching again from each of the
  // 400,000 would take quadratic time.
  expect(parseSourceMaterial(`a { k "v } ${'\\"'.repeat(400_000)}`).properties).toEqual({ k: 'v' });
});

test.each([
  ['', 'Malformed VMT'],
  ['a { key }', 'Malformed VMT'],
  ['a { key value', 'Malformed VMT'],
  ['a b { }', 'Malformed/deep VMT'],
  [nested(9), 'Malformed/deep VMT'],
  ['a { __PROTO__ x }', 'Unsafe VMT key'],
  [7, 'VMT exceeds 1 MiB'],
])('refuses %j', (text, message) => {
  expect(() => parseSourceMaterial(text)).toThrow(message);
});

it('reads or refuses damaged files', async () => {
  // Decoding replaces invalid bytes instead of throwing, so refusals come from the parser.
  const read = (copy: Uint8Array) => parseSourceMaterial(new TextDecoder().decode(copy));
  expect(await fuzz(new TextEncoder().encode(MATERIAL), 2000, read)).toBeGreaterThan(0);
});
