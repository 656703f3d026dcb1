import { EngineKindIcon } from "@/ui";

/** The ids of the engines that are included with the app. */
const OWN_ENGINES = ["orvane-claude", "orvane-codex", "orvane-opencode"];

/** The patterns that assign a logo to an engine's id. The first match counts. */
const MARKS: readonly (readonly [pattern: RegExp, driverKind: string])[] = [
  [/cursor/, "cursorAgent"],
  [/codex|chatgpt/, "codex"],
  [/claude/, "claudeAgent"],
];

/** The logo of an engine. `size` is in pixels. */
export function EngineLogo({ engine, size = 14 }: { readonly engine: string; readonly size?: number }) {
  if (OWN_ENGINES.includes(engine)) {
    return <img src="/orvane-icon.png" alt="" width={size} height={size} className="flex-none rounded-xs" />;
  }
  const [, kind] = MARKS.find(([pattern]) => pattern.test(engine)) ?? [];
  return <EngineKindIcon driverKind={kind ?? engine.replace(/^orvane-/, "")} size={size} />;
}
