import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** Where the distributions of Node keep their licence, seen from the folder of its executable. */
const NODE_LICENCES = ['LICENSE', '../LICENSE', '../share/doc/node/LICENSE', '../share/doc/nodejs/LICENSE'];

/** Collects the licences of the programs, libraries and fonts that an installer carries. */
export function copyLicences(nodeModules: string, dependencies: readonly string[], folder: string): void {
  mkdirSync(folder, { recursive: true });
  for (const name of dependencies) {
    const source = join(nodeModules, name);
    const target = join(folder, `${name.replace('/', '-')}.txt`);
    const file = readdirSync(source).find((entry) => /^(licen[cs]e|copying)/i.test(entry));
    if (file) copyFileSync(join(source, file), target);
    else {
      const { version, license } = JSON.parse(readFileSync(join(source, 'package.json'), 'utf8'));
      writeFileSync(target, `${name} ${version}: ${license}, https://spdx.org/licenses/${license}.html\n`);
    }
  }
  const node = NODE_LICENCES.map((path) => join(dirname(process.execPath), path)).find(existsSync);
  if (node) copyFileSync(node, join(folder, 'node.txt'));
  else writeFileSync(join(folder, 'node.txt'), nodeNotice());
}

/** Some distributions of Node leave its licence out. */
const nodeNotice = (): string => `Node.js ${process.version}
Copyright Node.js contributors. All rights reserved.

Permission is hereby granted, free of charge, to any person obtaining a copy of this software and associated
documentation files (the "Software"), to deal in the Software without restriction, including without limitation the
rights to use, copy, modify, merge, publish, distribute, sublicense, and/or sell copies of the Software, and to permit
persons to whom the Software is furnished to do so, subject to the following conditions:

The above copyright notice and this permission notice shall be included in all copies or substantial portions of the
Software.

THE SOFTWARE IS PROVIDED "AS IS", WITHOUT WARRANTY OF ANY KIND, EXPRESS OR IMPLIED, INCLUDING BUT NOT LIMITED TO THE
WARRANTIES OF MERCHANTABILITY, FITNESS FOR A PARTICULAR PURPOSE AND NONINFRINGEMENT. IN NO EVENT SHALL THE AUTHORS OR
COPYRIGHT HOLDERS BE LIABLE FOR ANY CLAIM, DAMAGES OR OTHER LIABILITY, WHETHER IN AN ACTION OF CONTRACT, TORT OR
OTHERWISE, ARISING FROM, OUT OF OR IN CONNECTION WITH THE SOFTWARE OR THE USE OR OTHER DEALINGS IN THE SOFTWARE.

The licences of the libraries inside Node.js: https://github.com/nodejs/node/blob/${process.version}/LICENSE
`;
