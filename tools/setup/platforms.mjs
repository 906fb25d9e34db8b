// Decisions that depend on the operating system or the Node version, as pure functions.
import { posix, win32 } from 'node:path';

// Arch Linux has only the names `microsoft-edge-stable` and `brave`.
const COMMANDS = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
  'microsoft-edge-stable',
  'brave-browser',
  'brave',
];
const MAC_APPLICATIONS = ['Google Chrome', 'Chromium', 'Microsoft Edge', 'Brave Browser'];
const WINDOWS_PROGRAMS = [
  'Google/Chrome/Application/chrome.exe',
  'Chromium/Application/chrome.exe',
  'Microsoft/Edge/Application/msedge.exe',
  'BraveSoftware/Brave-Browser/Application/brave.exe',
];
const FLATPAK_IDS = ['org.chromium.Chromium', 'com.google.Chrome', 'com.microsoft.Edge', 'com.brave.Browser'];
const SNAP_FOLDER = '/snap/bin';

/** Returns the paths where a Chromium-family browser may be installed, best first: sandboxed packages come last. */
export function browserCandidates(platform, env, home) {
  const within = (folders, files, path = posix) =>
    folders.filter(Boolean).flatMap((folder) => files.map((file) => path.join(folder, file)));
  if (platform === 'win32') {
    return within([env.ProgramFiles, env['ProgramFiles(x86)'], env.LOCALAPPDATA], WINDOWS_PROGRAMS, win32);
  }
  const searchPath = (env.PATH ?? '').split(':').filter((folder) => folder !== SNAP_FOLDER);
  const commands = within(searchPath, COMMANDS);
  if (platform === 'darwin') {
    const executables = MAC_APPLICATIONS.map((name) => `${name}.app/Contents/MacOS/${name}`);
    return [...commands, ...within(['/Applications', `${home}/Applications`], executables)];
  }
  return [
    ...commands,
    ...within([SNAP_FOLDER], ['chromium', 'brave']),
    ...within([`${home}/.local/share/flatpak/exports/bin`, '/var/lib/flatpak/exports/bin'], FLATPAK_IDS),
  ];
}

/** On Windows `kill` terminates a process at once, and the console already delivers Ctrl+C to child processes. */
export const forwardsSignals = (platform) => platform !== 'win32';

/** Returns why the build tools can't run on a Node version such as "20.11.1", or undefined if they can. */
export function nodeVersionProblem(version) {
  const [major, minor] = version.split('.').map(Number);
  if ((major === 20 && minor >= 19) || (major === 22 && minor >= 12) || major > 22) return undefined;
  return `Zembrick needs Node 20.19 or a later 20, or Node 22.12 or newer, but this is Node ${version}.`;
}

/** Returns why a Node with these build settings (`process.config.variables`) runs on no other computer, or undefined. */
export function sharedNodeProblem(variables) {
  // A distribution's Node loads libraries that it shares with the distribution's other programs, such as `libnode.so`.
  if (!Object.entries(variables).some(([name, value]) => /^node_shared/.test(name) && value === true))
    return undefined;
  return 'Installers carry the Node that packs them, and this one needs libraries of your Linux distribution. Install Node from https://nodejs.org/en/download, then run this again with it.';
}
