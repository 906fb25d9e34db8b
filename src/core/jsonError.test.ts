import { expect, test } from 'vitest';
import { jsonError } from './jsonError.ts';

test.each([
  ['{\n"a": 1,\n}', 3, 'No comma may stand before a closing bracket'],
  ['{\n"a": [1, 2,],\n"b": 3\n}', 2, 'No comma may stand before a closing bracket'],
  ['{\n"a": 1\n"b": 2\n}', 3, "Expected ',' or '}' after property value"],
  ['{\n"a": one,\n"b": 2,\n"c": "much further text"\n}', 2, "Unexpected token 'o'"],
  ['{\n"a": "one,\n"b": 2\n}', 2, 'Bad control character in string literal'],
  ['{\n"a": {\n"b": 2\n}\n', 5, "Expected ',' or '}' after property value"],
  ['{\n"a": tru\n}', 2, 'Unexpected end of the line'],
  ['{\n"a": "one, }" "b": 2\n}', 2, "Expected ',' or '}' after property value"],
  ['{}\n}', 2, 'Unexpected non-whitespace character after JSON'],
])('finds the syntax error in %j', (text, line, reason) => {
  expect(jsonError(text)).toEqual({ line, reason });
});
