import { useState } from 'preact/hooks';
import type { VoicePreferences } from '../settings/voicePreferences.ts';
import { Checkbox } from '../ui/checkbox.tsx';
import { Field } from '../ui/field.tsx';
import { type Option, Select } from '../ui/select.tsx';
import { Slider } from '../ui/slider.tsx';
import type { VoiceClient } from './voiceClient.ts';

const HINT =
  'Hold your proximity-talk binding to speak nearby. Equip a radio with the mouse wheel, hold primary action to transmit, and use its item menu to choose a channel. Microphone capture starts only after you request it.';
const SWITCHES = [
  ['muted', 'Mute my microphone'],
  ['deafen', 'Mute all incoming voice'],
  ['toggle', 'Toggle proximity talk instead of holding'],
] as const;
const SLIDERS = [
  ['inputGain', 'Microphone level', 3],
  ['volume', 'Voice volume', 1],
] as const;

interface VoiceSettingsProps {
  readonly client: VoiceClient | undefined;
  readonly value: VoicePreferences;
  readonly onChange: (preferences: VoicePreferences) => void;
}

/** The "Voice chat" section of the settings page. */
export function VoiceSettings({ client, value, onChange }: VoiceSettingsProps) {
  const [devices, setDevices] = useState<readonly Option<string>[]>([]);
  const [status, setStatus] = useState('');
  const options = [{ value: '', label: 'System default' }, ...devices];
  if (!options.some((option) => option.value === value.microphone)) {
    options.push({ value: value.microphone, label: 'Saved microphone' });
  }

  async function enable(): Promise<void> {
    await client?.prepare();
    setDevices(await listMicrophones().catch(() => devices));
    setStatus(microphoneState(client));
  }
  function stop(): void {
    client?.releaseMicrophone();
    setStatus('Microphone stopped.');
  }

  return (
    <div class="voice-settings">
      <p>{HINT}</p>
      <div class="launcher-fields">
        {SWITCHES.map(([key, label]) => (
          <Field key={key} label={label}>
            <Checkbox
              value={value[key]}
              onChange={(isOn) => {
                onChange({ ...value, [key]: isOn });
                client?.stopCapture();
                setStatus('');
              }}
            />
          </Field>
        ))}
        {SLIDERS.map(([key, label, max]) => (
          <Field key={key} label={label} unit={`${Math.round(100 * value[key])}%`}>
            <Slider
              aria-label={label}
              min={0}
              max={max}
              step={0.05}
              value={value[key]}
              onChange={(level) => onChange({ ...value, [key]: level })}
            />
          </Field>
        ))}
        <Field label="Microphone">
          <Select
            aria-label="Microphone"
            options={options}
            value={value.microphone}
            onChange={(microphone) => {
              onChange({ ...value, microphone });
              client?.releaseMicrophone();
            }}
          />
        </Field>
      </div>
      <div class="voice-actions">
        <button type="button" onClick={enable}>
          Enable microphone / refresh devices
        </button>
        <button type="button" onClick={stop}>
          Stop microphone
        </button>
      </div>
      <p role="status">{status}</p>
      {client && <PlayerMutes client={client} />}
    </div>
  );
}

function microphoneState(client: VoiceClient | undefined): string {
  if (client?.error) return client.error;
  if (client?.stream) return 'Microphone ready. Speak only while transmitting.';
  if (!client?.enabled) return 'Join a server to enable voice chat.';
  return client.preferences.muted ? 'Your microphone is muted.' : 'Microphone stopped.';
}

async function listMicrophones(): Promise<Option<string>[]> {
  const devices = await navigator.mediaDevices.enumerateDevices();
  return devices
    .filter(({ kind }) => kind === 'audioinput')
    .map(({ deviceId, label }, index) => ({ value: deviceId, label: label || `Microphone ${index + 1}` }));
}

function PlayerMutes({ client: { world, mutedPlayers } }: { readonly client: VoiceClient }) {
  const [, setChanges] = useState(0);
  const others = world.remote?.players.filter(({ id }) => id !== world.viewer?.id) ?? [];
  if (others.length === 0) return null;
  function mute(id: number, isMuted: boolean): void {
    if (isMuted) mutedPlayers.add(id);
    else mutedPlayers.delete(id);
    setChanges((count) => count + 1);
  }
  return (
    <>
      <h3>Mute individual players</h3>
      <div class="launcher-fields">
        {others.map(({ id, name }) => (
          <Field key={id} label={name}>
            <Checkbox value={mutedPlayers.has(id)} onChange={(isMuted) => mute(id, isMuted)} />
          </Field>
        ))}
      </div>
    </>
  );
}
