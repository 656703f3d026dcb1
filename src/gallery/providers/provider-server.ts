import { isRecord } from "@shared/values/is-record";
import type { Configuration } from "@/lib/records/config";
import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerGet, registerPost, registerPut } from "@/orvane/backend/router/router";
import type { KeyTestResult } from "@/provider-keys/use-key-test";
import clip from "../hands-free/report.ogg?url";
import type { ScriptedState } from "../server/scripted-state";

type Changes = Readonly<Record<string, unknown>>;

/** The configuration changes that correspond to the desktop shell's key names. */
const CREDENTIALS: Readonly<Record<string, (value: string) => Changes>> = {
  composioApiKey: (apiKey) => ({ composio: { apiKey } }),
  boxToken: (token) => ({ box: { token } }),
  opencodeGoApiKey: (apiKey) => ({ opencodeGo: { apiKey } }),
  ttsKey: (key) => ({ tts: { key } }),
  fishAudioKey: (fishKey) => ({ tts: { fishKey } }),
};

const ANSWERS: Readonly<Record<string, KeyTestResult>> = {
  anthropic: { ok: true, check: "authentication" },
  openaiCompat: { ok: true, models: ["sample-large", "sample-small"] },
  xai: { ok: true },
};

const VOICES = [
  { id: "amber", label: "Amber", description: "warm" },
  { id: "flint", label: "Flint", description: "calm, low" },
];

const NO_KEYS = {
  anthropic: { configured: false },
  openaiCompat: { configured: false, url: "" },
  xai: { configured: false },
  composio: { configured: false, mode: "own" },
  box: { configured: false },
  opencodeGo: { configured: false },
  tts: { configured: false, ready: false, voice: "", provider: "elevenlabs" },
} satisfies Partial<Configuration>;

/**
 * Simulates a server that stores keys of model providers and voice engines. It only records whether a key is set.
 * Providers reject keys that contain "wrong", and do not respond to keys that contain "offline".
 */
export class ProviderServer {
  readonly #state: ScriptedState;
  readonly #voiceKeys = new Set<string>();
  readonly #verdicts = new Map<string, KeyTestResult>();

  constructor(state: ScriptedState) {
    this.#state = state;
    state.config = { ...state.config, ...NO_KEYS };
    registerPut("/api/config", async ({ body }) => {
      this.#changeConfig(await body());
      return jsonResponse(state.config);
    });
    registerPost("/api/keys/test", async ({ body }) => {
      const { provider, key } = await body();
      const name = String(provider);
      return jsonResponse(typeof key === "string" ? verdictOn(name, key) : (this.#verdicts.get(name) ?? {}));
    });
    registerGet("/api/tts/voices", () => jsonResponse({ voices: VOICES }));
    registerPost("/api/tts/prepare", async ({ body }) =>
      jsonResponse({ ready: state.config.tts.configured, utterances: [String((await body()).text)] }),
    );
    registerPost("/api/tts/speak", () => fetch(clip));
  }

  /** Stores a key, as the desktop shell would. */
  setCredential(name: string, value: string): void {
    const changes = CREDENTIALS[name]?.(value);
    if (!changes) throw new Error(`The shell stores no ${name}`);
    this.#changeConfig(changes);
  }

  /** Connects a voice engine whose key is already set. */
  connectVoice(provider: "elevenlabs" | "fish"): void {
    this.#voiceKeys.add(provider);
    this.#changeVoice({ provider });
  }

  #changeConfig(changes: Changes): void {
    for (const [section, fields] of Object.entries(changes)) {
      if (!isRecord(fields)) throw new HttpError("That is not a setting");
      if (section === "tts") this.#changeVoice(fields);
      else if (section === "vps") {
        const sshAlias = String(fields.sshAlias);
        this.#patchConfig({ vps: { sshAlias, configured: sshAlias !== "" } });
      } else this.#changeProvider(section, fields);
    }
  }

  #changeProvider(section: string, { url, ...secrets }: Changes): void {
    const { config } = this.#state;
    if (typeof url === "string") {
      this.#patchConfig({ openaiCompat: { configured: false, ...config.openaiCompat, url } });
      return;
    }
    const [key = ""] = Object.values(secrets).map(String);
    this.#verdicts.set(section, verdictOn(section, key));
    this.#patchConfig({ [section]: { ...config[section as "box"], configured: key !== "" } });
  }

  #changeVoice({ key, fishKey, ...settings }: Changes): void {
    if (key) this.#voiceKeys.add("elevenlabs");
    if (fishKey) this.#voiceKeys.add("fish");
    const { xai, tts } = this.#state.config;
    const next = { ...tts, ...settings };
    const provider = next.provider ?? "elevenlabs";
    const isReady: Readonly<Record<string, boolean>> = {
      system: true,
      xai: xai.configured,
      chatterbox: Boolean(next.baseUrl),
    };
    const configured = isReady[provider] ?? this.#voiceKeys.has(provider);
    this.#patchConfig({ tts: { ...next, configured, ready: configured } });
  }

  #patchConfig(changes: Partial<Configuration>): void {
    this.#state.config = { ...this.#state.config, ...changes };
  }
}

function verdictOn(provider: string, key: string): KeyTestResult {
  if (key.includes("wrong")) return { ok: false, reason: "rejected", status: 401 };
  if (key.includes("offline")) return { ok: false, reason: "unreachable" };
  return ANSWERS[provider] ?? { ok: false };
}
