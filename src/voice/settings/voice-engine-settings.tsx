import { Volume2 } from "lucide-react";
import { useState } from "react";
import { useCapabilities } from "@/lib/capabilities/use-capabilities";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { VoiceConfiguration } from "@/lib/records/config";
import { useAppStore } from "@/store";
import { Button, ErrorLine, Field, LoadError, SelectField, SettingsCard, SwitchRow } from "@/ui";
import { readAloudPlayer } from "../read-aloud/read-aloud-player";
import {
  type RemoteVoiceProvider,
  remoteBotVoice,
  remoteVoiceProvider,
  setRemoteBotVoice,
  setRemoteVoiceProvider,
  systemVoicesAvailable,
} from "../read-aloud/system-voices";
import { useVoices } from "./use-voices";
import { hostVoiceLabel, sharedEngineNote, type VoiceEngine, voiceEngineOf } from "./voice-engines";
import { WorkspaceVoiceEngine } from "./workspace-voice-engine";

const SAMPLE = "Morning. Overnight the tests went green, and I left two notes for you in the thread.";

export interface VoiceEngineSettingsProps {
  readonly bot: Bot;
  readonly onPatch: (patch: Partial<Pick<Bot, "voice" | "speakReplies">>) => void;
  /** Hides the engine and its key, which only the workspace's own computer can change. */
  readonly workspaceConfigurationLocked?: boolean;
}

/** A bot's voice, and whether its replies are read aloud. Use the bot's id as the React key. */
export function VoiceEngineSettings(props: VoiceEngineSettingsProps) {
  const tts = useAppStore(({ config }) => config?.tts);
  return tts && <VoiceCard tts={tts} {...props} />;
}

function VoiceCard({
  tts,
  bot,
  onPatch,
  workspaceConfigurationLocked: isLocked = false,
}: VoiceEngineSettingsProps & { readonly tts: VoiceConfiguration }) {
  const isMac = useCapabilities().capabilities.host.platform === "darwin";
  const engine = voiceEngineOf(tts);
  const isRemoteMac = isLocked && systemVoicesAvailable();
  const [provider, setProvider] = useState(remoteVoiceProvider);
  const [systemVoice, setSystemVoice] = useState(() => remoteBotVoice(bot.id));
  const usesSystem = isRemoteMac && provider === "system";
  const isAvailable = usesSystem || tts.configured;
  const voice = usesSystem ? systemVoice : (bot.voice ?? "");
  const [playError, setPlayError] = useState("");
  const { loaded, reload } = useVoices(usesSystem ? "this-mac" : tts.configured ? engine : undefined);
  const { value: voices = [] } = loaded;

  function chooseProvider(next: RemoteVoiceProvider) {
    setRemoteVoiceProvider(next);
    setProvider(next);
    setPlayError("");
  }
  function chooseVoice(next: string) {
    if (!usesSystem) return onPatch({ voice: next });
    setRemoteBotVoice(bot.id, next);
    setSystemVoice(next);
  }
  async function tryVoice() {
    setPlayError("");
    await readAloudPlayer.speak(SAMPLE, { botId: bot.id, voiceId: bot.voice });
    setPlayError(readAloudPlayer.state().error ?? "");
  }

  const canTry = usesSystem || (tts.configured && (voice !== "" || tts.voice !== ""));
  const emptyLabel = usesSystem ? "Mac system default" : tts.voice ? "Workspace default" : "Pick a voice";
  return (
    <SettingsCard title="Voice" subtitle={subtitleOf({ engine, isMac, isLocked, isRemoteMac })}>
      <div className="grid grid-cols-1 gap-4">
        {isRemoteMac && (
          <Field label="Voice output on this Mac">
            {(id) => (
              <SelectField
                id={id}
                value={provider}
                onChange={({ target }) => chooseProvider(target.value === "host" ? "host" : "system")}
              >
                <option value="system">Built-in Mac voices</option>
                <option
                  value="host"
                  disabled={!tts.configured}
                  title={tts.configured ? undefined : "Voice output is not configured on the host"}
                >
                  {hostVoiceLabel(engine)}
                </option>
              </SelectField>
            )}
          </Field>
        )}
        {!isLocked && <WorkspaceVoiceEngine tts={tts} engine={engine} isMac={isMac} />}
        {engine === "xai" && (
          <p className="text-ink-secondary text-sm">
            {translate(tts.configured ? "voice.grok.ready" : "voice.grok.missingKey")}
          </p>
        )}
        {isAvailable && (
          <Field label="Voice">
            {(id) => (
              <div className="flex gap-2">
                <SelectField
                  id={id}
                  label={`${bot.name}'s voice`}
                  className="min-w-0 flex-1"
                  value={voice}
                  onChange={({ target }) => chooseVoice(target.value)}
                >
                  <option value="">{loaded.status === "loading" ? "Loading voices…" : emptyLabel}</option>
                  {voice && !voices.some((option) => option.id === voice) && (
                    <option value={voice}>Current agent voice</option>
                  )}
                  {voices.map((option) => (
                    <option key={option.id} value={option.id}>
                      {option.description ? `${option.label} — ${option.description}` : option.label}
                    </option>
                  ))}
                </SelectField>
                <Button
                  size="large"
                  icon={<Volume2 />}
                  aria-label="Hear this voice"
                  title={canTry ? "Hear this voice" : "Pick a voice first"}
                  disabled={!canTry}
                  onClick={() => void tryVoice()}
                >
                  Try
                </Button>
              </div>
            )}
          </Field>
        )}
        {loaded.status === "failed" && <LoadError reason={loaded.reason} onRetry={reload} />}
        <div>
          <SwitchRow
            title="Read replies aloud"
            subtitle="Speak this agent's answers as they arrive, even from another chat."
            aria-label="Read this bot's replies aloud"
            checked={bot.speakReplies}
            onClick={() => onPatch({ speakReplies: !bot.speakReplies })}
          />
          <ErrorLine text={playError} />
        </div>
      </div>
    </SettingsCard>
  );
}

interface CardSituation {
  readonly engine: VoiceEngine;
  readonly isMac: boolean;
  readonly isLocked: boolean;
  readonly isRemoteMac: boolean;
}

function subtitleOf({ engine, isMac, isLocked, isRemoteMac }: CardSituation): string {
  if (isRemoteMac) return "Choose whether this Mac speaks with its installed voices or audio generated by the host.";
  if (isLocked) return "Choose this agent’s voice and spoken-reply preference.";
  const note = sharedEngineNote(engine, isMac);
  return `Give this agent a voice for calls and spoken replies. The voice choice belongs to this agent; ${note}`;
}
