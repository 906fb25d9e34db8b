// The reference of definitions: the fields of everything that packages define, from the types that editors complete.
import { resolve } from 'node:path';
import { API, type Type } from 'typescript/sync';
import { eventRows, type FieldRow, fieldRows, staticRows } from './fieldRows.ts';
import { anchorOf, type TypeReader } from './plainType.ts';
import { SECTIONS, type Section, type Table } from './sections.ts';

const INTRODUCTION = `# Reference of definitions

The fields of everything that a package can define, and what its functions receive. The build writes this file; the
guides are \`docs/modding.md\`, \`docs/packages.md\` and \`docs/content.md\`.

Lengths are metres, times seconds, angles radians and masses kilograms; +Y is up. At a yaw of 0, people look along −Z;
at a heading of 0, vehicles look along +Z. Both turn to the left as the angle grows. Colours are numbers such as
\`0xd8452f\`. \`seats[].name\` is a field of each entry of a list, and \`parts.<id>.axis\` one of each entry that you name
yourself.

An editor completes and checks what stands inside the call, and shows the types behind it (F12). Elsewhere, name the
type:

\`\`\`js
/** @type {import('../../js/sdk/index.js').AuthoredItem} */
const bow = { kind: 'gun' };
\`\`\``;

const TABLES = SECTIONS.flatMap(({ tables }) => tables);

interface Reader extends TypeReader {
  /** The checkout. */
  readonly root: string;
}

function typeOf({ checker, root }: Reader, { file, name, statics }: Table): Type {
  const module = checker.getSymbolOfSourceFile(resolve(root, 'src', file));
  const symbol = module && checker.getExportsOfModule(module).find((one) => one.name === name);
  if (!symbol) throw new Error(`src/${file} exports no ${name}`);
  return statics ? checker.getTypeOfSymbol(symbol) : checker.getDeclaredTypeOfSymbol(symbol);
}

function rowsOf(reader: Reader, table: Table): readonly FieldRow[] {
  const { beside, defaults, depth, events, omit = [], received, statics, rows } = table;
  if (rows) return rows;
  if (events) return eventRows(reader, typeOf(reader, table));
  const other = TABLES.find(({ name }) => name === beside);
  const shared = other ? typeOf(reader, other).getProperties() : [];
  const read = statics ? staticRows : fieldRows;
  return read(reader, typeOf(reader, table), {
    defaults,
    depth,
    received,
    omit: [...omit, ...shared.map((field) => field.name)],
  });
}

function tableText(reader: Reader, table: Table): string {
  const { events, note, rows: written } = table;
  const head = [events || written ? 'Name' : 'Field', 'Type', 'Default', 'Meaning'];
  const rows = rowsOf(reader, table).map(({ path, type = '', value = '', comment }) => [
    `\`${path}\``,
    type,
    value,
    comment,
  ]);
  const isUsed = head.map((_, column) => rows.some((cells) => cells[column] !== ''));
  const line = (cells: readonly string[]): string => {
    const shown = cells.filter((_, column) => isUsed[column]);
    return `| ${shown.map((text) => text.replaceAll('|', '\\|')).join(' | ')} |`;
  };
  const text = [head, head.map(() => '---'), ...rows].map(line).join('\n');
  return note === undefined ? text : `${note}\n\n${text}`;
}

function sectionText(reader: Reader, { title, use, provides, type, tables }: Section): string {
  const ofType = type === undefined ? '' : `, of the type \`${type}\``;
  const listed = provides === undefined ? '' : `. The package lists the id under \`provides.${provides}\`.`;
  const call = `\`${use}\`${ofType}${listed}`;
  const texts = tables.flatMap((table) => [
    ...(table.title === title ? [] : [`### ${table.title}`]),
    tableText(reader, table),
  ]);
  return [`## ${title}`, call, ...texts].join('\n\n');
}

/** Reads the types of the checkout at `root`, and returns the reference as Markdown. */
export function referenceText(root: string): string {
  const api = new API({ cwd: root });
  const [project] = api
    .createSnapshot({ openProjects: [resolve(root, 'bundled/jsconfig.json')] })
    .getProjects();
  if (!project) throw new Error('The compiler could not open bundled/jsconfig.json');
  const { checker } = project;
  const titles = new Map(TABLES.map(({ name, title }) => [name, title]));
  const contents = SECTIONS.map(({ title }) => `- [${title}](#${anchorOf(title)})`).join('\n');
  const sections = SECTIONS.map((section) => sectionText({ checker, titles, root }, section));
  api.close();
  return `${[INTRODUCTION, contents, ...sections].join('\n\n')}\n`;
}
