// The Linux installer: a shell script with the packed files behind it.
import { execFileSync } from 'node:child_process';
import { chmodSync, copyFileSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

export const LINUX_SYSTEM = `linux-${process.arch}`;

/** Packs a staged version with the Node that runs this. Returns the installer's file name in `output`. */
export function packLinux(folder: string, version: string, output: string): string {
  copyFileSync(process.execPath, join(folder, 'node'));
  const starter = join(folder, 'shared/zembrick');
  copyFileSync(join(import.meta.dirname, 'zembrick.sh'), starter);
  chmodSync(starter, 0o755);
  const archive = execFileSync('tar', ['-C', folder, '--owner=0', '--group=0', '-cJ', '.'], {
    env: { XZ_OPT: '-6 -T0', ...process.env },
    maxBuffer: 2 ** 30,
  });
  const script = readFileSync(join(import.meta.dirname, 'linux.sh'), 'utf8');
  const lines = script.split('\n').length;
  const start = script.replaceAll('VERSION', version).replace('FIRST_PACKED_LINE', String(lines));
  const file = `zembrick-${version}-${LINUX_SYSTEM}.sh`;
  writeFileSync(join(output, file), Buffer.concat([Buffer.from(start), archive]), { mode: 0o755 });
  return file;
}
