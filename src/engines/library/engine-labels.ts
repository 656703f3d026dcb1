import type { EngineSnapshot } from "@/lib/records/engine-instance";

/** The name of the company that makes each kind of engine. */
export const ENGINE_MAKERS: ReadonlyMap<string, string> = new Map([
  ["grok", "xAI"],
  ["grokAgent", "xAI"],
  ["claudeAgent", "Anthropic"],
  ["codex", "OpenAI"],
  ["kimiAgent", "Moonshot AI"],
  ["droidAgent", "Factory"],
  ["cursorAgent", "Cursor"],
  ["antigravityAgent", "Google"],
  ["opencodeGo", "OpenCode"],
  ["qwenAgent", "Qwen"],
  ["hermesAgent", "Nous Research"],
  ["piAgent", "pi.dev"],
]);

const VERSION_NUMBER = /\d+\.\d+(\.\d+)?([-+][\w.-]+)?/;

/** The first word of the version that the engine reports. */
export function engineShortVersion({ version }: EngineSnapshot): string | undefined {
  return version?.split(" ")[0] || undefined;
}

/** The first version number in what the engine reports. */
export function engineVersionNumber({ version }: EngineSnapshot): string | undefined {
  return version?.match(VERSION_NUMBER)?.[0];
}
