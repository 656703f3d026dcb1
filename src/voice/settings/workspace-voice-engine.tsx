import { type SubmitEvent, useState } from "react";
import { openExternalLink } from "@/lib/links/open-link";
import { providerPageUrl } from "@/lib/links/provider-pages";
import { useAction } from "@/lib/local-api/use-action";
import type { VoiceConfiguration } from "@/lib/records/config";
import { useSavedText } from "@/lib/settings/use-saved-text";
import { useSaveConfig, useSaveKey } from "@/store";
import { Button, ConnectionHeader, ErrorLine, Field, SelectField, TextField, TextLink } from "@/ui";
import { VOICE_ENGINES, VOICE_KEYS, type VoiceEngine, type VoiceKeyField, voiceEngineLabel } from "./voice-engines";

const SERVER_EXAMPLE = "http://127.0.0.1:4123";

interface WorkspaceVoiceEngineProps {
  readonly tts: VoiceConfiguration;
  readonly engine: VoiceEngine;
  readonly isMac: boolean;
}

/** Chooses the voice engine of the whole workspace, and connects it. */
export function WorkspaceVoiceEngine({ tts, engine, isMac }: WorkspaceVoiceEngineProps) {
  const saveConfig = useSaveConfig();
  const { isRunning, error, run } = useAction({ title: "Voice engine" });
  const key = VOICE_KEYS[engine];
  return (
    <>
      <div>
        <Field label="Voice engine">
          {(id) => (
            <SelectField
              id={id}
              value={engine}
              disabled={isRunning}
              onChange={({ target }) =>
                void run(() => saveConfig({ tts: { provider: target.value } }, { method: "PUT" }))
              }
            >
              {VOICE_ENGINES.map((option) => {
                const isMissing = option === "system" && !isMac;
                return (
                  <option
                    key={option}
                    value={option}
                    disabled={isMissing}
                    title={isMissing ? "Built-in voices are available only on macOS" : undefined}
                  >
                    {voiceEngineLabel(option)}
                  </option>
                );
              })}
            </SelectField>
          )}
        </Field>
        <ErrorLine text={error} />
      </div>
      {key && <VoiceKeyForm key={engine} engine={engine} field={key} isConnected={tts.configured} />}
      {engine === "chatterbox" && <VoiceServerForm tts={tts} />}
    </>
  );
}

interface VoiceKeyFormProps {
  readonly engine: VoiceEngine;
  readonly field: VoiceKeyField;
  readonly isConnected: boolean;
}

/** Use the engine as the React key, so that a typed API key is never saved for another engine. */
function VoiceKeyForm({ engine, field, isConnected }: VoiceKeyFormProps) {
  const { name, credentialName, placeholder } = field;
  const label = `${name} key`;
  const [typed, setTyped] = useState("");
  const saveKey = useSaveKey();
  const { isRunning, error, run } = useAction({ title: label });
  const value = typed.trim();

  function saveVoiceKey(event: SubmitEvent) {
    event.preventDefault();
    if (!value) return;
    void run(async () => {
      await saveKey(value, { credentialName, changes: { tts: { [field.field]: value } } });
      setTyped("");
    });
  }
  return (
    <form onSubmit={saveVoiceKey}>
      <ConnectionHeader label={label} state={isConnected && "Connected"} />
      <div className="mt-1 flex gap-2">
        <TextField
          type="password"
          label={label}
          placeholder={isConnected ? "••••••••  (paste to replace)" : placeholder}
          autoComplete="off"
          spellCheck={false}
          className="min-w-0 flex-1"
          value={typed}
          onChange={({ target }) => setTyped(target.value)}
        />
        <Button type="submit" size="large" busy={isRunning} disabled={!value && !isRunning}>
          Save
        </Button>
      </div>
      {!isConnected && (
        <p className="mt-2 text-sm">
          <TextLink onClick={() => openExternalLink(providerPageUrl(engine === "fish" ? "fish" : "elevenlabs"))}>
            Get a key from {name}
          </TextLink>
        </p>
      )}
      <ErrorLine text={error} />
    </form>
  );
}

function VoiceServerForm({ tts }: { readonly tts: VoiceConfiguration }) {
  const [address, setAddress] = useSavedText(tts.baseUrl ?? "");
  const [model, setModel] = useSavedText(tts.model ?? "");
  const saveConfig = useSaveConfig();
  const { isRunning, error, run } = useAction({ title: "Chatterbox server" });
  const baseUrl = address.trim();

  function saveLocalVoiceServer(event: SubmitEvent) {
    event.preventDefault();
    if (!baseUrl) return;
    void run(async () => {
      if (!/^https?:\/\//i.test(baseUrl)) throw new Error("The server address must start with http:// or https://");
      await saveConfig({ tts: { baseUrl, model: model.trim() } }, { method: "PUT" });
    });
  }
  return (
    <form onSubmit={saveLocalVoiceServer}>
      <ConnectionHeader label="Chatterbox server" state={tts.configured && "Saved"} />
      <div className="mt-1 grid grid-cols-1 gap-2">
        <div className="flex gap-2">
          <TextField
            label="Chatterbox server address"
            placeholder={SERVER_EXAMPLE}
            spellCheck={false}
            className="min-w-0 flex-1 font-mono"
            value={address}
            onChange={({ target }) => setAddress(target.value)}
          />
          <Button type="submit" size="large" busy={isRunning} disabled={!baseUrl && !isRunning}>
            Save
          </Button>
        </div>
        <TextField
          label="Chatterbox model"
          placeholder="Model id — default chatterbox-turbo"
          spellCheck={false}
          value={model}
          onChange={({ target }) => setModel(target.value)}
        />
      </div>
      <p className="mt-2 text-ink-secondary text-sm">
        Any OpenAI-compatible server running Chatterbox works, no key needed.{" "}
        <TextLink onClick={() => openExternalLink(providerPageUrl("chatterbox"))}>How to run one locally</TextLink>
      </p>
      <ErrorLine text={error} />
    </form>
  );
}
