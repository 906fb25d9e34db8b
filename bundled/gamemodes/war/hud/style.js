/** The scripts set `--side` and `--owner` (colours) and `--progress` (a percentage). */
export const STYLE = `
.war-score {
  display: grid;
  grid-template-columns: minmax(0, 1fr) auto minmax(0, 1fr);
  align-items: center;
  gap: 16px;
  padding: 4px 12px 8px;
  border-radius: var(--hud-radius);
  background: var(--hud-panel);
}
.war-time { font-size: 1.15em; font-weight: 600; }
.war-side {
  --bright: color-mix(in srgb, var(--side) 70%, white);
  --towards: right;
  display: flex;
  align-items: baseline;
  justify-content: space-between;
  gap: 8px;
  padding-bottom: 5px;
  background: linear-gradient(to var(--towards), var(--bright) var(--progress), var(--hud-track) 0) bottom / 100% 4px no-repeat;

  &:last-child { --towards: left; flex-direction: row-reverse; }
  > span {
    overflow: hidden;
    color: color-mix(in srgb, var(--side) 50%, white);
    font-weight: 600;
    letter-spacing: 0.08em;
    text-overflow: ellipsis;
    text-transform: uppercase;
    white-space: nowrap;
  }
  > b { font-size: 1.6em; font-weight: 600; line-height: 1.2; }
}
/* A side's name in its colour. */
.war-name { color: color-mix(in srgb, var(--side) 50%, white); font-weight: 600; letter-spacing: 0.04em; text-transform: uppercase; }

.war-places { display: flex; flex-wrap: wrap; justify-content: center; gap: 6px; }
/* The letter on the owner's colour, inside a ring that shows the capture's progress. */
.war-place::before {
  display: grid;
  width: 2.1em;
  height: 2.1em;
  border: 3px solid transparent;
  border-radius: 50%;
  background:
    linear-gradient(var(--owner) 0 0) padding-box,
    conic-gradient(color-mix(in srgb, var(--side) 65%, white) var(--progress), #5b6a72 0) border-box;
  box-shadow: 0 1px 3px rgb(0 0 0 / 0.4);
  content: attr(data-letter);
  font-weight: 600;
  line-height: 1;
  place-content: center;
}
.war-marker {
  top: 0;
  left: 0;
  display: flex;
  flex-direction: column;
  align-items: center;
  font-size: var(--hud-small);
  font-weight: 600;
  line-height: 1.4;
  transform: translate(-50%, -50%);

  > span { padding: 0 0.5em; border-radius: 4px; background: var(--hud-label); white-space: nowrap; }
  /* An arrow towards the place. */
  > i { order: -1; border: 0.45em solid transparent; }
  &[data-edge=""] > i { display: none; }
  &[data-edge="left"] { flex-direction: row; }
  &[data-edge="right"] { flex-direction: row-reverse; }
  &[data-edge="left"] > i { border-right-color: var(--hud-ink); }
  &[data-edge="right"] > i { border-left-color: var(--hud-ink); }
  &[data-edge="top"] > i { border-bottom-color: var(--hud-ink); }
  &[data-edge="bottom"] > i { order: 0; border-top-color: var(--hud-ink); }
}

.war-hit {
  top: calc(50% - 18vmin);
  left: calc(50% - 18vmin);
  width: 36vmin;
  height: 36vmin;
  border: 1.4vmin solid var(--hud-danger);
  border-radius: 50%;
  mask: conic-gradient(from -35deg, transparent, #000 20deg 50deg, transparent 70deg);
  /* A server sends the time that is left only now and then. */
  transition: opacity 0.2s linear;
}

.war-guns { flex-wrap: wrap; gap: 4px 16px; }
.war-guns > span { display: flex; align-items: center; gap: 6px; }
.war-captured { display: flex; flex-direction: column; align-items: center; gap: 4px; }
.war-guide { flex-direction: column; gap: 4px; font-size: 1.15em; }
.war-guide > p { margin: 0; text-align: center; text-wrap: balance; }
.war-guide > p > span + span { margin-left: 16px; white-space: nowrap; }
.war-guide .k { margin-right: 6px; }
/* Between the touch controls, as wide as the weapon. */
[data-touch="true"] .war-guide { max-width: min(220px * max(1, var(--hud-scale)), 100%); font-size: 1em; }
.war-capture {
  --hud-accent: color-mix(in srgb, var(--side) 70%, white);

  > .zb-ui-label { color: inherit; text-align: center; }
  > .zb-ui-value { display: none; }
}

.war-respawn {
  --top: max(42%, var(--hud-notices) + 16px);
  top: var(--top);
  left: 50%;
  max-height: calc(100% - var(--top) - 8px);
  overflow-y: auto;
  translate: -50%;

  /* Whoever still clicks on the death screen must not choose a card by accident. */
  > .war-cards > .war-card { animation: war-ignore-clicks 0.7s; }
}
@keyframes war-ignore-clicks { from, to { pointer-events: none; } }
.war-note { margin: 0 0 12px; }
.war-cards { display: grid; gap: 8px; width: min(62em, 84vw); }
.war-classes { grid-template-columns: repeat(auto-fit, minmax(10em, 1fr)); }
.war-sides {
  grid-template-columns: 1fr 1fr;
  margin-bottom: 8px;

  > .war-card { padding-bottom: 12px; }
  > .war-card > b { color: color-mix(in srgb, var(--side) 50%, white); }
  > .war-card > span { display: -webkit-box; overflow: hidden; -webkit-box-orient: vertical; -webkit-line-clamp: 2; }
}
.war-card {
  display: grid;
  grid-template-columns: 1fr auto;
  align-content: start;
  justify-content: stretch;
  gap: 4px;
  padding: 12px 12px 16px;
  border: 2px solid var(--hud-track);
  border-radius: var(--hud-radius);
  background-color: var(--hud-panel);
  text-align: left;
  pointer-events: auto;

  &:hover:enabled { background-color: #223744; }
  &:active:enabled { background-color: #2c4656; }
  &:disabled { opacity: 0.7; }
  &[aria-pressed="true"] { border-color: var(--hud-accent); }
  .war-classes > &[aria-pressed="true"] > b { color: var(--hud-accent); }
  > kbd { grid-area: 1 / 2; }
  > b { grid-area: 1 / 1; font-size: 1.25em; font-weight: 600; letter-spacing: 0.04em; text-transform: uppercase; }
  > span { grid-column: 1 / -1; color: var(--hud-quiet); font-weight: 500; }
  dialog & > kbd { display: none; }
}
`;
