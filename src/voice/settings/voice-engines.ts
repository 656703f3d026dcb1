import { translate } from "@/lib/language/translate";
import type { VoiceConfiguration } from "@/lib/records/config";

/** The engines that can generate the speech of a workspace's bots. */
export const VOICE_ENGINES = ["elevenlabs", "fish", "system", "chatterbox", "xai"] as const;

export type VoiceEngine = (typeof VOICE_ENGINES)[number];

export interface VoiceKeyField {
  readonly name: string;
  /** The credential's name in the desktop shell; without a shell, the configuration field that stores the key. */
  readonly credentialName: string;
  readonly field: string;
  readonly placeholder: string;
}

/** The engines with a key of their own. */
export const VOICE_KEYS: Readonly<Partial<Record<VoiceEngine, VoiceKeyField>>> = {
  elevenlabs: {
    name: "ElevenLabs",
    credentialName: "ttsKey",
    field: "key",
    placeholder: "Paste your ElevenLabs API key",
  },
  fish: {
    name: "Fish Audio",
    credentialName: "fishAudioKey",
    field: "fishKey",
    placeholder: "Paste your Fish Audio API key",
  },
};

export function voiceEngineOf({ provider }: VoiceConfiguration): VoiceEngine {
  return VOICE_ENGINES.find((engine) => engine === provider) ?? "elevenlabs";
}

export function voiceEngineLabel(engine: VoiceEngine): string {
  switch (engine) {
    case "system":
      return "Built-in Mac voices";
    case "chatterbox":
      return "Chatterbox (local)";
    case "xai":
      return translate("voice.grok.label");
    default:
      return VOICE_KEYS[engine]?.name ?? engine;
  }
}

/** The label that a remote client shows for the engine. */
export function hostVoiceLabel(engine: VoiceEngine): string {
  switch (engine) {
    case "system":
      return "Host voice";
    case "chatterbox":
      return "Host · Chatterbox";
    case "xai":
      return translate("voice.grok.host");
    default:
      return `Host · ${VOICE_KEYS[engine]?.name}`;
  }
}

/** The end of the voice card's note. It says what all bots of the workspace share with this engine. */
export function sharedEngineNote(engine: VoiceEngine, isMac: boolean): string {
  switch (engine) {
    case "system":
      return isMac
        ? "the voices are the ones already installed on this Mac."
        : "built-in Mac voices are unavailable here. Switch to a hosted voice provider to keep using voice.";
    case "chatterbox":
      return "the Chatterbox server address is shared by the workspace.";
    case "xai":
      return translate("voice.grok.sharedKey");
    default:
      return `the ${VOICE_KEYS[engine]?.name} key is shared by the workspace.`;
  }
}
