import { isRecord } from "@shared/values/is-record";
import { z } from "zod";
import { isNativeShell } from "@/lib/bridge/bridge";
import type { Configuration } from "@/lib/records/config";
import { currentIdentity, type Identity, onIdentityChange } from "@/lib/session/identity";
import { writeSecret } from "@/lib/session/secrets";
import { createStoredValue } from "@/lib/storage/stored-value";
import { emitFrame } from "../events/page-events";
import { optionalText } from "../platform/lenient-fields";
import { jsonResponse } from "../router/responses";
import { type RouteContext, registerGet, registerPatch, registerPut } from "../router/router";

/** The user's settings on this device. The rest of the configuration is constant. */
const choicesSchema = z.object({
  profile: z
    .object({ name: z.string().catch(""), userId: z.string().optional(), email: z.string().optional() })
    .optional()
    .catch(undefined),
  language: optionalText,
  features: z.record(z.string(), z.boolean()).optional().catch(undefined),
  onboarding: z.record(z.string(), z.unknown()).optional().catch(undefined),
  tts: z.record(z.string(), z.unknown()).optional().catch(undefined),
});

type Choices = z.infer<typeof choicesSchema>;

const storedChoices = createStoredValue<Choices>(
  "orvanebot.config.v1",
  (value) => choicesSchema.safeParse(value).data,
  {},
);

/** Text-to-speech fields that hold credentials; they are written to the secret store instead. */
const TTS_SECRETS = ["key", "fishKey"];

export function registerConfigRoutes(): void {
  registerGet("/api/config", () => jsonResponse(currentConfig()));
  registerPatch("/api/config", changeConfig);
  registerPut("/api/config", changeConfig);
  onIdentityChange(emitConfig);
  storedChoices.watch(emitConfig); // also called when another window changes the settings
}

/** The fixed workspace configuration combined with the user's settings. */
export function currentConfig(): Configuration {
  const { language, features, onboarding, tts } = storedChoices.read();
  const profile = currentProfile();
  return {
    anthropic: { configured: true },
    xai: { configured: false },
    openaiCompat: { configured: false },
    edition: { edition: "enterprise", features: ["cloud", "connectors", "triggers", "voice", "computer"] },
    fleet: { available: false },
    composio: { configured: true, mode: "managed" },
    box: { configured: true },
    vps: { configured: false, sshAlias: "" },
    rooms: { turnTimeoutMinutes: 30 },
    threads: { maxConcurrentPerBot: 4 },
    localVm: { mode: "shared", maxInstances: 0 },
    opencodeGo: { configured: false },
    tts: {
      configured: true,
      ready: true,
      voice: typeof tts?.voice === "string" && tts.voice ? tts.voice : "default",
      provider: "system",
    },
    imageGen: { configured: false, provider: "openai" },
    ...(profile && { profile }),
    language: language ?? "",
    features: {
      skillAuthoring: true,
      showToolCalls: !isNativeShell(),
      browser: false,
      sharedComputers: false,
      claudeUserMcp: false,
      ...features,
    },
    onboarding: onboarding ?? {},
    browserEngine: {
      kind: "unavailable",
      installable: false,
      reason: "The built-in browser is not available on Orvane yet.",
    },
    browserProfiles: [],
  };
}

async function changeConfig({ body }: RouteContext): Promise<Response> {
  const wanted = await body();
  const changes = choicesSchema.parse(wanted);
  const tts = changes.tts && (await withoutSecrets(changes.tts));
  // No `await` between this read and the write below, so concurrent requests cannot overwrite each other.
  const choices = storedChoices.read();
  const next: Choices = { ...choices };
  if (isRecord(wanted.profile)) {
    const { name } = wanted.profile;
    const userId = currentIdentity()?.userId;
    next.profile = {
      name: typeof name === "string" ? name.trim() : (currentProfile()?.name ?? ""),
      ...(userId && { userId }),
    };
  }
  if (changes.language !== undefined) next.language = changes.language;
  if (changes.features) next.features = { skillAuthoring: true, ...choices.features, ...changes.features };
  if (changes.onboarding) next.onboarding = { ...choices.onboarding, ...changes.onboarding };
  if (tts) next.tts = { ...choices.tts, ...tts };
  storedChoices.set(next);
  return jsonResponse(currentConfig());
}

function emitConfig(): void {
  emitFrame({ kind: "config", ...currentConfig() });
}

/** The stored name if it belongs to the signed-in user, otherwise the local part of their email address. */
function currentProfile(): { name: string; email: string } | undefined {
  const identity = currentIdentity();
  if (!identity) return undefined;
  const { profile } = storedChoices.read();
  const chosen = profile && isProfileOf(profile, identity) ? profile.name.trim() : "";
  return { name: chosen || (identity.email.split("@")[0] ?? ""), email: identity.email };
}

function isProfileOf(profile: NonNullable<Choices["profile"]>, identity: Identity): boolean {
  if (profile.userId) return profile.userId === identity.userId;
  return profile.email?.toLowerCase() === identity.email.toLowerCase();
}

async function withoutSecrets(tts: Record<string, unknown>): Promise<Record<string, unknown>> {
  for (const name of TTS_SECRETS) {
    const secret = tts[name];
    if (typeof secret === "string") await writeSecret(name, secret);
  }
  return Object.fromEntries(Object.entries(tts).filter(([name]) => !TTS_SECRETS.includes(name)));
}
