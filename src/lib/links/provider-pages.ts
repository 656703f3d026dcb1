import { isRecord } from "@shared/values/is-record";
import { tryParseJson } from "@shared/values/try-parse-json";
import { APP_CONFIG, buildSetting } from "@/lib/settings/app-config";
import { documentationUrl } from "./open-link";

/** The pages on which users create API keys, by provider. */
const KEY_PAGES = {
  anthropic: "https://console.anthropic.com/settings/keys",
  openaiCompat: "https://openrouter.ai/settings/keys",
  xai: "https://console.x.ai",
  elevenlabs: "https://elevenlabs.io/app/settings/api-keys",
  fish: "https://fish.audio/app/api-keys",
};

export type ProviderPage = keyof typeof KEY_PAGES | "box" | "composio" | "opencodeGo" | "vps" | "chatterbox";

/**
 * The page on which users create a provider's API key or learn how to connect it. Falls back to the app's
 * documentation.
 */
export function providerPageUrl(provider: ProviderPage): string {
  const chosen = tryParseJson(buildSetting("providerPages", ""));
  const pages: Readonly<Record<string, unknown>> = { ...KEY_PAGES, ...(isRecord(chosen) && chosen) };
  const page = pages[provider];
  return typeof page === "string" ? page : documentationUrl(APP_CONFIG.webUrl);
}
