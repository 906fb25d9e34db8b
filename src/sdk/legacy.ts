// Deprecated utilities, kept for older packages. They are not part of the versioned mode SDK.
export { ModeMenu } from './hud/modeMenu.ts';
export { rememberTeamChoice, savedTeamChoice } from './hud/teamChoice.ts';
