import type { InputHTMLAttributes } from 'preact';
import { takeDecimalComma } from '#client/ui/decimalComma.ts';
import { Select } from '#client/ui/select.tsx';
import { displayText } from '#game/logic/language/textTemplate.ts';
import { Note } from '#studio/shared/forms/panels.tsx';
import type { LogicWorkshop } from '../logicWorkshop.ts';
import type { TestBench, TestEvent, TestInputs } from '../testBench/testBench.ts';

export function TestPanel({
  workshop,
  testBench,
}: {
  readonly workshop: LogicWorkshop;
  readonly testBench: TestBench;
}) {
  const { page, inputs } = workshop;
  const { runtime, world } = testBench.preview;
  const variables = runtime.inspect();
  const event = (name: TestEvent, label: string) => (
    <button type="button" data-event={name} onClick={() => workshop.runTestStep(() => testBench.send(name))}>
      {label}
    </button>
  );
  const input = (key: keyof TestInputs, attributes: InputHTMLAttributes<HTMLInputElement>) => (
    <input
      id={`preview-${key}`}
      {...attributes}
      value={inputs[key]}
      onBeforeInput={attributes.type === 'number' ? takeDecimalComma : undefined}
      onInput={({ currentTarget }) => Object.assign(inputs, { [key]: currentTarget.value })}
    />
  );
  const teamOptions = Array.from(testBench.killers, ([value, label]) => ({ value, label }));
  return (
    <section id="logic-preview" aria-label="Test results">
      <div class="stack">
        <div class="logic-row">
          <h2>Test events</h2>
          <button id="close-preview" type="button" onClick={() => page.report(() => workshop.stopTest())}>
            Close
          </button>
        </div>
        <div class="logic-row">
          {event('playerSpawn', 'Player spawn')}
          {event('playerDeath', 'Player death')}
          {event('npcDeath', 'NPC death')}
          {event('deathContinued', 'Continue after death')}
          <button
            id="preview-zone"
            type="button"
            onClick={() => workshop.runTestStep(() => testBench.toggleZone())}
          >
            Toggle Center zone
          </button>
        </div>
        <div class="logic-row">
          <span>
            <label for="preview-team">Killer team</label>
            <Select
              id="preview-team"
              options={teamOptions}
              value={testBench.killerTeam}
              onChange={(killerTeam) => page.report(() => Object.assign(testBench, { killerTeam }))}
            />
          </span>
          <span>
            <label for="preview-health">Health</label>
            {input('health', { type: 'number', min: 0 })}
            {event('hurt', 'Damage')}
          </span>
          <span>
            {input('signal', { type: 'text', placeholder: 'Signal name', 'aria-label': 'Signal name' })}
            {event('signal', 'Send signal')}
          </span>
          <span>
            <label for="preview-seconds">Seconds</label>
            {input('seconds', { type: 'number', min: 0, max: 60, step: 'any' })}
            <button
              id="preview-advance"
              type="button"
              onClick={() => workshop.runTestStep(() => testBench.advance())}
            >
              Advance time
            </button>
          </span>
        </div>
        <p class="note">
          The test has no map: its only zone is "Center" and its only point "Start". It accepts any item,
          loadout, object or vehicle ID, but shows none of them. To see them, export the rules and try them
          under Test in the Map Workshop.
        </p>
        {testBench.missingIds.length > 0 && (
          <Note id="preview-missing" error>
            Not installed: {testBench.missingIds.map((id) => `"${id}"`).join(', ')}. In a game, the block
            stops its stack. Point at it for the installed IDs.
          </Note>
        )}
        {testBench.lacksRespawn && (
          <Note id="preview-warning" error>
            Players who die in this mode stay dead. To bring them back, put a Respawn block under "When a
            player continues after dying".
          </Note>
        )}
        {world.respawnsTooEarly && (
          <Note id="preview-early-respawn" error>
            In the first second after a death, Respawn comes too early. Put a Wait before it, or put it under
            "When a player continues after dying".
          </Note>
        )}
      </div>
      <div class="stack">
        <ul id="preview-problems" aria-label="Problems" hidden={testBench.problems.length === 0}>
          {testBench.problems.map(({ script, scriptId, block, message }, index) => (
            <li key={index}>
              <button
                type="button"
                class="error"
                title="Show the block"
                onClick={() => page.report(() => workshop.openScript(scriptId, block))}
              >
                {script}: {message}
              </button>
            </li>
          ))}
        </ul>
        <table>
          <thead>
            <tr>
              <th>Variable</th>
              <th>Subject</th>
              <th>Value</th>
            </tr>
          </thead>
          <tbody id="preview-results">
            {variables.map(({ variable, subject, value }, index) => (
              <tr key={index}>
                <td>{variable}</td>
                <td>{subject}</td>
                <td>{displayText(value, 'Unset')}</td>
              </tr>
            ))}
          </tbody>
        </table>
        {variables.length === 0 && <p class="note">Variables appear here once a script has set them.</p>}
      </div>
    </section>
  );
}
