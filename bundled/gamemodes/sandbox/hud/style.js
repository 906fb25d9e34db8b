/** `--tool` matches the colour of the tool gun and its preview in each mode. */
export const STYLE = `
.sandbox-card {
  --tool: #54df86;
  display: grid;
  gap: 8px;
  padding: 8px 12px;
  border-radius: var(--hud-radius);
  background: var(--hud-panel);
  text-align: left;

  &[data-mode="manipulate"] { --tool: #6db8ff; }
  &[hidden], [hidden] { display: none; }
  > header { display: grid; grid-template-columns: 1fr 1fr auto; align-items: center; gap: 8px; }
  > header > span {
    padding-bottom: 4px;
    border-bottom: 3px solid var(--hud-track);
    color: var(--hud-quiet);
    font-weight: 600;
    letter-spacing: 0.08em;
    text-transform: uppercase;

    &[aria-current="true"] { border-color: var(--tool); color: var(--tool); }
  }
  > h2 { min-width: 0; margin: 0; overflow-x: clip; color: inherit; font-size: 1.4em; letter-spacing: 0; font-weight: 600; text-overflow: ellipsis; text-transform: none; white-space: nowrap; }
  > h2::first-letter { text-transform: uppercase; }
  > dl { display: grid; grid-template-columns: auto 1fr; align-items: center; gap: 4px 8px; margin: 0; }
  dt { text-align: right; }
  dd { margin: 0; }
  kbd { min-width: 1.8em; min-height: 0; height: auto; padding: 1px 6px; font-size: 0.85em; }
  > footer { display: flex; justify-content: space-between; color: var(--hud-quiet); font-size: 0.85em; font-variant-numeric: tabular-nums; }
}
`;
