import { useState } from "react";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { classNames } from "./class-names";
import { KIND_MARKS, PRESET_MARKS } from "./engine-marks";

interface IconProps {
  /** Width and height in pixels. */
  readonly size?: number;
  readonly className?: string;
}

/** An engine's custom icon, or else the logo of its kind. */
export function EngineInstanceIcon({ instance, ...icon }: IconProps & { readonly instance: EngineInstance }) {
  const [failedUrl, setFailedUrl] = useState<string>();
  const chosen = instance.icon;
  if (chosen?.kind === "preset") return <Logo url={PRESET_MARKS.get(chosen.preset)} name={chosen.preset} {...icon} />;
  if (!chosen || chosen.dataUrl === failedUrl) return <EngineKindIcon driverKind={instance.driverKind} {...icon} />;
  const { size = 16, className } = icon;
  return (
    <img
      src={chosen.dataUrl}
      alt=""
      className={classNames("flex-none rounded-[22%] object-cover", className)}
      style={{ width: size, height: size }}
      onError={() => setFailedUrl(chosen.dataUrl)}
    />
  );
}

export function EngineKindIcon({ driverKind, ...icon }: IconProps & { readonly driverKind: string }) {
  return <Logo url={KIND_MARKS.get(driverKind)} name={driverKind.replace(/agent$/i, "") || "?"} {...icon} />;
}

/** Maps a model's label and id to the engine kind whose logo it gets. The first matching pattern wins. */
const MODEL_FAMILIES: readonly (readonly [pattern: RegExp, driverKind: string])[] = [
  [/claude|anthropic|opus|sonnet|haiku|fable/i, "claudeAgent"],
  [/gpt|openai|codex|\bo[134]\b/i, "codex"],
  [/grok|xai/i, "grokAgent"],
  [/qwen/i, "qwenAgent"],
  [/kimi|moonshot/i, "kimiAgent"],
];

/** The logo of a model's maker, recognised by the model's label and id. */
export function ProviderIcon({ label, id, ...icon }: IconProps & { readonly label: string; readonly id: string }) {
  const [, driverKind = ""] = MODEL_FAMILIES.find(([pattern]) => pattern.test(`${label} ${id}`)) ?? [];
  return <Logo url={KIND_MARKS.get(driverKind)} name={label.trim() || "M"} {...icon} />;
}

/**
 * Renders an SVG logo as a mask, so that it takes the text colour. Without a URL, renders the first letter of `name`.
 */
function Logo({ url, name, size = 16, className }: IconProps & { readonly url?: string; readonly name: string }) {
  const box = { width: size, height: size };
  if (url) {
    const mask = `url("${url}") center / contain no-repeat`;
    return <span className={classNames("inline-block flex-none bg-current", className)} style={{ ...box, mask }} />;
  }
  return (
    <span
      aria-hidden
      data-letter={[...name][0]?.toUpperCase()}
      className={classNames(
        "inline-grid flex-none place-items-center font-semibold text-ink-secondary leading-none before:content-[attr(data-letter)]",
        className,
      )}
      style={{ ...box, fontSize: size * 0.75 }}
    />
  );
}
