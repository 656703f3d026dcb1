import { Check } from "lucide-react";
import { type ReactNode, useId, useState } from "react";
import { type LiveCallSettings, VAD_DEFAULTS } from "@/lib/calls/live-call-settings";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { Bot } from "@/lib/records/bot";
import { ErrorLine, LoadedView, SelectField, Spinner } from "@/ui";
import { botPath, useBotResource } from "../bot-api";
import { Hint } from "../section-parts";
import {
  CALL_ANSWER_TIMINGS,
  CALL_INPUT_MODES,
  CALL_LANGUAGES,
  CALL_PAUSE_OPTIONS,
  CALL_SENSITIVITY_OPTIONS,
  CALL_VOICES,
} from "./call-options";

interface Installation {
  readonly install?: { readonly settings?: LiveCallSettings | null } | null;
}

export function VoiceChannelSettings({ bot }: { readonly bot: Bot }) {
  const installation = useBotResource<Installation>(bot.id, "channels/sonvik");
  return (
    <LoadedView of={installation} loading="Loading Live settings…">
      {({ install }) => <LiveCallForm bot={bot} stored={install?.settings ?? {}} onSaved={installation.replace} />}
    </LoadedView>
  );
}

interface LiveCallFormProps {
  readonly bot: Bot;
  readonly stored: LiveCallSettings;
  readonly onSaved: (installation: Installation) => void;
}

/** Edits the settings of a bot's voice calls. Each change is saved at once. */
function LiveCallForm({ bot, stored, onSaved }: LiveCallFormProps) {
  /** The fields that are not saved yet; undefined until the first change. */
  const [changes, setChanges] = useState<LiveCallSettings>();
  const saving = useAction({ key: `live call settings ${bot.id}`, title: `Live call settings of ${bot.name}` });
  const {
    voice = "",
    language = "",
    input_mode = "vad",
    vad_type = "server_vad",
    vad_threshold = VAD_DEFAULTS.threshold,
    silence_ms = VAD_DEFAULTS.silenceMs,
  } = { ...stored, ...changes };

  function saveSettings(changed: LiveCallSettings) {
    const unsaved = { ...changes, ...changed };
    setChanges(unsaved);
    void saving.runNext(async () => {
      // A save replaces the whole record, and another person may have changed other fields since it was loaded.
      const { install } = await fetchLocalApi<Installation>(botPath(bot.id, "channels/sonvik"));
      const json = { ...install?.settings, ...unsaved };
      await fetchLocalApi(botPath(bot.id, "channels/sonvik/settings"), { method: "PUT", json });
      onSaved({ install: { ...install, settings: json } });
      setChanges((current) => (current === unsaved ? {} : current));
    });
  }

  return (
    <fieldset disabled={saving.isRunning && !changes} className="@container min-w-0">
      <div className="mb-2 flex items-center gap-2">
        <h4 className="font-medium">Live calls</h4>
        {saving.isRunning && <Spinner label="Saving" />}
        {changes && !saving.isRunning && !saving.error && (
          <Check role="status" aria-label="Saved" className="text-success" />
        )}
      </div>
      <div className="grid @md:grid-cols-2 grid-cols-1 gap-2">
        <Choice
          label="Voice"
          value={voice}
          options={[["", "Sonvik's default"]]}
          onChange={(name) => saveSettings({ voice: name || undefined })}
        >
          {Object.entries(CALL_VOICES).map(([engine, names]) => (
            <optgroup key={engine} label={engine}>
              {names.map((name) => (
                <option key={name} value={name}>
                  {name.replace(/^./, (first) => first.toUpperCase())}
                </option>
              ))}
            </optgroup>
          ))}
        </Choice>
        <Choice
          label="Language"
          value={language}
          options={CALL_LANGUAGES}
          onChange={(code) => saveSettings({ language: code })}
        />
        <Choice
          label="Talking"
          value={input_mode}
          options={CALL_INPUT_MODES}
          onChange={(mode) => saveSettings({ input_mode: mode })}
        />
        <Choice
          label="When it answers"
          value={vad_type}
          options={CALL_ANSWER_TIMINGS}
          onChange={(type) => saveSettings({ vad_type: type })}
        />
        {vad_type !== "semantic_vad" && (
          <>
            <Choice
              label="Room"
              value={vad_threshold}
              options={CALL_SENSITIVITY_OPTIONS}
              onChange={(level) => saveSettings({ vad_threshold: Number(level) })}
            />
            <Choice
              label="Pause before answering"
              value={silence_ms}
              options={CALL_PAUSE_OPTIONS}
              onChange={(pause) => saveSettings({ silence_ms: Number(pause) })}
            />
          </>
        )}
      </div>
      <ErrorLine text={saving.error} />
      <Hint className="mt-2">
        Voices depend on your Sonvik plan's engine. Hold to talk, answer timing, room and pause apply on the Classic
        engine. On laptop speakers, choose the noisy room so Sonvik doesn't answer its own echo.
      </Hint>
    </fieldset>
  );
}

interface ChoiceProps {
  readonly label: string;
  readonly value: string | number;
  readonly options: readonly (readonly [value: string | number, label: string])[];
  readonly onChange: (value: string) => void;
  /** Additional `option` elements after those in `options`. */
  readonly children?: ReactNode;
}

function Choice({ label, value, options, onChange, children }: ChoiceProps) {
  const id = useId();
  return (
    <div className="grid grid-cols-1 gap-1">
      <label htmlFor={id} className="text-ink-secondary text-sm">
        {label}
      </label>
      <SelectField id={id} value={value} onChange={({ target }) => onChange(target.value)}>
        {options.map(([option, text]) => (
          <option key={option} value={option}>
            {text}
          </option>
        ))}
        {children}
      </SelectField>
    </div>
  );
}
